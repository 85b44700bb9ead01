/*
 * Checks how a raw reply becomes a family record and how familyMembers then arranges it. The tests
 * start from one small valid reply and replace single parts of it, so each shows the effect of
 * that part: which gaps refuse the record, what permissions hide, and how households, siblings and
 * guardians are sorted out.
 */
import { expect, test } from 'vitest';
import { designatedGuardians, drawnBranches } from './familyMembers';
import { normalizeFamilyRecord } from './familyRecord';

const place = { grade: { id: 1, name: 'Grade 7', level: 7 }, section: { id: 12, name: 'Sampaguita' } };
const child = {
  id: 5,
  display_name: 'Ana Reyes',
  ...place,
  relationship: { value: 'Mother', label: 'Mother' },
};
/**
 * The smallest reply these tests accept. The doubled space in the display name is deliberate
 * input: the first test expects it to come out as one.
 */
const record = {
  scope: { school_year: { id: 2, year_label: '2026-2027' }, school: { id: 1, name: 'Maliwanag' } },
  parent: { id: 3, firstname: 'Maria', lastname: 'Reyes', display_name: 'Maria  Reyes' },
  contacts: [{ type: 'phone', value: '0900' }],
  children: [child],
  siblings: [],
  summary: { children_count: 1, relationship_labels: ['Mother'] },
  permissions: { can_view_contacts: 1 },
};
/**
 * The merge is shallow: a changed key replaces the whole value. Cases that alter one count
 * therefore spread record.summary again, or they would lose the relationship labels and fail for
 * another reason.
 */
const read = (changes: object) => normalizeFamilyRecord({ data: { data: { ...record, ...changes } } });

test('without listed parents, the one who has the record stands for them', () => {
  const { parents, scope } = read({});
  expect(scope.schoolYear).toEqual({ id: 2, label: '2026-2027', isCurrent: false });
  expect(parents).toMatchObject([{ displayName: 'Maria Reyes', contacts: [{ value: '0900' }] }]);
  // Empty permissions hide the contacts, even though the reply still contains them.
  expect(read({ permissions: {} }).parents[0]?.contacts).toEqual([]);
});

test.each([
  ['no scope', { scope: null }],
  ['no owner', { parent: { id: 3 } }],
  ['a child that was left out', { summary: { ...record.summary, children_count: 2 } }],
  ['no child', { children: [], summary: { ...record.summary, children_count: 0 } }],
  [
    'a sibling without a section',
    { siblings: [{ ...child, section: null }], summary: { ...record.summary, siblings_count: 1 } },
  ],
  ['no relationship', { summary: { children_count: 1 } }],
])('a record with %s is refused', (_, changes) => {
  expect(() => read(changes)).toThrow('The family-link service returned an invalid family record.');
});

test('contacts and profiles are read only for whom the reply allows', () => {
  const parents = [
    {
      id: '3',
      display_name: 'Maria Reyes',
      relationship_labels: ['Mother', 'Mother'],
      contacts: record.contacts,
      profile: { status: 'deceased', occupation: ' Sales\n\tclerk ' },
    },
  ];
  // This replaces the permissions, so the right to see contacts is gone while profiles are
  // allowed.
  const [seen] = read({ parents, permissions: { can_view_profile_details: '1' } }).parents;
  expect(seen).toMatchObject({ id: 3, relationshipLabels: ['Mother'], contacts: [] });
  // The lowercase status isn't one of the two accepted spellings and becomes null; tabs and line
  // breaks in the occupation collapse into one space.
  expect(seen?.profile).toMatchObject({ status: null, occupation: 'Sales clerk' });
  // With the default permissions the profile key is missing altogether, not null.
  expect(read({ parents }).parents[0]).not.toHaveProperty('profile');
});

const sibling = { ...child, id: 6, sibling_type: 'Older sister' };
const branch = { key: 'a', parents: [{ id: 3, display_name: 'Maria Reyes' }], student_ids: ['5', 5, 0] };

test('a family with two households is drawn as two, another as one', () => {
  const siblings = [
    { ...sibling, id: 7, display_name: 'Zeny' },
    { ...sibling, display_name: 'Bea' },
    { ...sibling, id: 8, age_order: 2 },
    { ...sibling, id: 5 },
  ];
  const one = read({ siblings, branches: [branch], unions: [{}] });
  // Learner 5 comes first and isn't repeated as a sibling. Then comes 8, with age order 2, then
  // Bea (6) and Zeny (7), who have no order and go by name. The empty union was dropped, so the
  // status is null.
  expect(drawnBranches(one)).toMatchObject([{ studentIds: [5, 8, 6, 7], status: null }]);
  // The third household has only a key and is dropped; the two that remain are enough to be drawn
  // separately.
  const households = drawnBranches(read({ branches: [branch, { ...branch, key: 'b' }, { key: 'c' }] }));
  expect(households.map(({ studentIds }) => studentIds)).toEqual([[5], [5]]);
});

test('a mother who is a guardian too is no designated guardian', () => {
  const parent = (id: number, ...relationship_labels: string[]) => ({
    id,
    display_name: 'Someone',
    relationship_labels,
  });
  const { parents } = read({ parents: [parent(1, 'Mother', 'Guardian'), parent(2, 'Guardian (aunt)')] });
  // Parent 1 is left out for being a mother as well. Parent 2 counts because the label only has to
  // start with "guardian".
  expect(designatedGuardians(parents).map(({ id }) => id)).toEqual([2]);
});
