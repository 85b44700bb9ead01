/*
 * Checks how learners and loads are filtered, what the section filters offer, and how sections and
 * rooms are put into words. Small builders make the records, so that each expected list of ids can
 * be worked out from the arguments.
 */
import { expect, test } from 'vitest';
import type { DashboardChart, DashboardLearner, DashboardLoad, DashboardMetric } from '../records';
import {
  filterLearners,
  filterLoads,
  linkedRecords,
  resourceDetail,
  sectionFilterChoices,
} from './scopedRows';

const none = { grade: '', section: '', subsection: '' };

/**
 * The part's length goes into section_id: grade 8 with " A" gives 8 * 10 + 2 = 82, without a part
 * 80. Odd ids are male, even ones female.
 */
const learner = (id: number, grade_level: number, base_section: string, part = ''): DashboardLearner => ({
  id,
  name: `Learner ${id}`,
  lrn: `10000000000${id}`,
  sex: id % 2 ? 'Male' : 'Female',
  grade_level,
  base_section,
  section: `${base_section}${part}`,
  section_id: grade_level * 10 + part.length,
});
const learners = [
  learner(1, 7, 'Rizal'),
  learner(2, 8, 'Narra', ' A'),
  learner(3, 8, 'Narra'),
  learner(4, 8, 'Molave'),
];

// Case and outer spaces don't matter, but each word has to fit: "a" finds the A of learner 2, not
// the letter within learner 3's Narra.
test.each([
  [none, '', [1, 2, 3, 4]],
  [none, ' NARRA a ', [2]],
  [none, '100000000003', [3]],
  [{ ...none, grade: '8' }, 'female', [2, 4]],
  [{ grade: '8', section: 'Narra', subsection: '82' }, '', [2]],
])('learners within %j who match "%s"', (filters, search, ids) => {
  expect(filterLearners(learners, filters, search).map(({ id }) => id)).toEqual(ids);
});

test('each filter offers what the ones before it leave', () => {
  const { sections, subsections } = sectionFilterChoices(learners, '8', 'Narra');
  expect(sections.map(({ value }) => value)).toEqual(['Molave', 'Narra']);
  // In the order of the learners, unlike the sections, which come sorted. Molave has the id 80
  // too, but the chosen section keeps it out.
  expect(subsections).toEqual([
    { value: '82', label: 'Narra A' },
    { value: '80', label: 'Narra' },
  ]);
});

const load = (id: number, grade_status?: DashboardLoad['grade_status']): DashboardLoad => ({
  id,
  period: 1,
  teacher: 'Ana Abad',
  subject: { name: `Science ${id}` },
  section: { name: 'Narra', grade: 'Grade 8' },
  grade_status,
});
const loads = [load(1), load(2, { finalized: 0, not_final: 4 }), load(3, { finalized: 9, not_final: 1 })];

// Load 1 has no grade_status and is in neither grade metric; load 3 has grades of both sorts and
// is in both. The words of one search may come from several fields.
test.each<[DashboardMetric | DashboardChart, string, number[]]>([
  ['pending_grades', '', [2, 3]],
  ['computed_grades', '', [3]],
  ['loads_by_grade', 'narra grade 8 ana', [1, 2, 3]],
  ['loads_by_grade', 'science 2', [2]],
])('%s lists the loads that match "%s"', (metric, search, ids) => {
  expect(filterLoads(loads, metric, search).map(({ id }) => id)).toEqual(ids);
});

test('a section or room says what it is linked with', () => {
  const room = { name: 'Lab', schedule_entries: 12, sections: ['Narra', 'Molave', 'Rizal'] };
  expect(resourceDetail('rooms', room)).toBe('12 schedule entries · 3 sections');
  expect(linkedRecords(room)).toBe('Narra · Molave · Rizal');
  // Teachers as a bare number can be counted but not named, hence the dash; a list of names gives
  // both.
  const section = { name: 'Narra', grade: 'Grade 8', subjects: 8, teachers: 6 };
  expect(resourceDetail('sections', section)).toBe('Grade 8 · 8 subjects · 6 teachers');
  expect(linkedRecords(section)).toBe('—');
  expect(linkedRecords({ ...section, teachers: ['Ana Abad'] })).toBe('Ana Abad');
});
