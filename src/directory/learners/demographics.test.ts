/*
 * Checks the counting, grouping and wording behind the demographic report on small rows made by
 * hand, with no page or server.
 */
import { expect, test } from 'vitest';
import { countsOf, type DemographicRow, groupsOf, scopeLine } from './demographics';

/**
 * Both flags are known and unset by default, so a test has to name the ones it is about.
 */
const learner = (id: number, fields: Partial<DemographicRow>): DemographicRow => ({
  id,
  lastname: 'Cruz',
  firstname: 'Ana',
  lrn: '108213200001',
  is_ip_learner: false,
  is_4ps: false,
  ...fields,
});

// The sex is read despite its case and spaces, and 'x' belongs to neither group: 1 male and 1
// female out of 3.
test('learners are counted by what their records say, whatever the form of the flags', () => {
  const rows = [
    learner(1, { sex: 'F', is_ip_learner: 1, is_4ps: true }),
    learner(2, { sex: ' male ', is_4ps: 0 }),
    learner(3, { sex: 'x' }),
  ];
  expect(countsOf(rows)).toEqual({ total: 3, male: 1, female: 1, ip: 1, fourPs: 1, both: 1 });
});

// One learner without flags is enough to make all three counts null, though the other is known to
// have one.
test('the flags that the reader isn’t told of every learner are no zeros', () => {
  const rows = [learner(1, { is_4ps: true }), learner(2, { is_ip_learner: undefined, is_4ps: undefined })];
  expect(countsOf(rows)).toMatchObject({ total: 2, ip: null, fourPs: null, both: null });
});

// The rows are given out of order. The one without a section is put in grade 7, which shows that
// the grade goes before the name.
test('each subsection has its own line, in order of grade and name', () => {
  const rows = ['Rizal (STEM)', 'Rizal', 'Rizal (ABM)', null].map((section_name, id) =>
    learner(id, { section_name, grade_level: section_name ? 12 : 7 }),
  );
  expect(groupsOf(rows).map(({ grade, section, subsection }) => [grade, section, subsection])).toEqual([
    [7, 'Unassigned', '—'],
    [12, 'Rizal', '—'],
    [12, 'Rizal', 'ABM'],
    [12, 'Rizal', 'STEM'],
  ]);
});

test('the scope names the filters that are set', () => {
  expect(scopeLine({})).toBe('All authorized learners');
  expect(scopeLine({ status: 'transferred_in' })).toBe('Status: transferred in');
  expect(scopeLine({ grade: '7', section: '12', sex: 'Male', ip_status: 'yes' }, 'Rosal', 'cruz')).toBe(
    'Grade 7 · Section Rosal · Male · Search: cruz · IP: yes',
  );
});
