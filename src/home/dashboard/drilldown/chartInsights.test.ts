/*
 * Checks the short statements that go with each chart against one small set of dashboard data. The
 * table of cases compares values only; the last test looks at the labels too, and at the
 * difference between an empty and a missing list of learners at risk.
 */
import { expect, test } from 'vitest';
import type { DashboardChart, DashboardData, RiskLearner } from '../records';
import { chartInsights } from './chartInsights';

const risk = (name: string, attendance_rate: number): RiskLearner => ({
  id: 1,
  name,
  attendance_rate,
  recorded_days: 20,
  severity: 'high',
});

/**
 * The ties matter: both grades stand at 1,200 and Cruz and Diaz at 64.5, and the first of each is
 * expected. Rizal counts two learners, B by section and C by base_section.
 */
const data: DashboardData = {
  metrics: {},
  charts: {
    loads_by_grade: [
      { label: 'Grade 7', total: 1200 },
      { label: 'Grade 8', total: 1200 },
    ],
    attendance_today: [
      { label: 'Late', total: 3 },
      { label: 'Present', total: 40 },
    ],
  },
  scoped_learners: [
    { id: 1, name: 'A', base_section: 'Narra' },
    { id: 2, name: 'B', section: 'Rizal' },
    { id: 3, name: 'C', section: 'Rizal 2', base_section: 'Rizal' },
  ],
  scoped_loads: [
    {
      id: 1,
      period: 1,
      subject: { name: 'Science' },
      section: { name: 'Narra' },
      grade_status: { not_final: 4 },
    },
    { id: 2, period: 1, subject: { name: 'Science' }, section: { name: 'Rizal' } },
  ],
  attendance_risk: [risk('Abad', 71), risk('Cruz', 64.5), risk('Diaz', 64.5)],
};

// 3 late and 40 present make 43 records. term_completion has no bars here, and its 4 comes from
// the first load, as the second has no grade_status.
test.each<[DashboardChart, ...string[]]>([
  ['loads_by_grade', 'Grade 7 · 1,200', '2'],
  ['learner_sex', 'Rizal · 2', 'Cruz · 64.5%'],
  ['attendance_today', '43', 'Present', 'once per class period'],
  ['term_completion', 'No finalized grades', '4'],
])('%s says "%s" and "%s"', (chart, ...values) => {
  expect(chartInsights(chart, data).map(([, value]) => value)).toEqual(values);
});

test('attendance at risk is only spoken of when the list was asked for', () => {
  // Called without a list, this sets attendance_risk to undefined, which replaces the list that
  // the spread brought in.
  const labels = (attendance_risk?: RiskLearner[]) =>
    chartInsights('learner_sex', { ...data, attendance_risk }).map(([label, value]) => `${label}: ${value}`);
  expect(labels([])).toContain('Attendance priority: None at 80% or below');
  expect(labels()).toEqual(['Largest active section: Rizal · 2']);
});
