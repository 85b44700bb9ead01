/*
 * Pins down three lookups: which dashboard a school context leads to, which cards a viewer sees on
 * it, and how a curriculum code is named and linked.
 */
import { expect, test } from 'vitest';
import { dashboardRoleKey, dashboardRoles } from './roles';
import { curriculumLabel, curriculumPath } from './tables';
import { viewerCards } from './viewerCards';

// The rows cover the order of precedence: a work mode beats the role, and an empty one falls
// through to the primary role. Case and the designation prefix do not matter, and a role without a
// dashboard of its own ends at subject_teacher.
test.each([
  [{}, 'subject_teacher'],
  [{ active_work_mode: 'Designation:Principal' }, 'principal'],
  [{ role: 'NURSE' }, 'guidance'],
  [{ role: 'disciplinarian' }, 'subject_teacher'],
  [{ role: 'principal', active_work_mode: 'class_adviser' }, 'adviser'],
  [{ active_work_mode: '', roles: { primary: 'psds' } }, 'administrator'],
  [{ role: 'school_records_coordinator' }, 'records'],
])('the dashboard of %o is %s', (context, key) => {
  expect(dashboardRoleKey(context)).toBe(key);
});

test('each viewer gets the own cards, in the order of the page', () => {
  const staff = { isStudent: false, isFamily: false, canViewTavrelRecord: true };
  const labels = (cards: readonly { label: string }[]) => cards.map(({ label }) => label).join(', ');
  const { metrics, charts } = viewerCards(staff, dashboardRoles.principal);
  expect(labels(metrics)).toBe(
    'Teaching loads, Sections, Active learners, Teachers, Rooms, Grades not yet final, Finalized grades, Subjects',
  );
  expect(charts).toHaveLength(4);
  expect(labels(viewerCards(staff, dashboardRoles.guidance).metrics)).toBe('Active learners, Sections');

  // Without the right to view records, the administrator's eight metrics shrink to five and the
  // four charts to two: teaching loads and everything about grades drop out.
  const supervisor = viewerCards({ ...staff, canViewTavrelRecord: false }, dashboardRoles.administrator);
  expect(labels(supervisor.metrics)).toBe('Sections, Active learners, Teachers, Rooms, Subjects');
  expect(supervisor.charts.map(({ key }) => key)).toEqual(['learner_sex', 'attendance_today']);

  // A family's cards do not come from the role passed in, as subject_teacher lists neither
  // teachers nor attendance_today.
  const family = viewerCards({ ...staff, isFamily: true }, dashboardRoles.subject_teacher);
  expect(labels(family.metrics)).toBe('My subjects, My teachers');
  expect(family.charts.map(({ key }) => key)).toEqual(['attendance_today']);
  // Being a student leaves no cards at all, even with the right to view records.
  expect(viewerCards({ ...staff, isStudent: true }, dashboardRoles.subject_teacher)).toEqual({
    metrics: [],
    charts: [],
  });
});

// An unknown code keeps its own text as the label, while an empty one gets a general label and the
// matatag path.
test.each([
  [' K12 ', 'K-12', '/curriculum/k12'],
  ['k12_als', 'k12_als', '/curriculum/k12_als'],
  ['SSHS', 'Strengthened SHS', '/curriculum/sshs'],
  ['', 'Curriculum', '/curriculum/matatag'],
])('the curriculum "%s" is called %s', (curriculum, label, path) => {
  expect([curriculumLabel(curriculum), curriculumPath(curriculum)]).toEqual([label, path]);
});
