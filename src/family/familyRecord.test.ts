import { expect, test } from 'vitest';
import { normalizeFamilyRecord } from './familyRecord';

const place = { grade: { id: 1, name: 'Grade 7', level: 7 }, section: { id: 12, name: 'Sampaguita' } };
const child = {
  id: 5,
  display_name: 'Ana Reyes',
  ...place,
  relationship: { value: 'Mother', label: 'Mother' },
};
const record = {
  scope: { school_year: { id: 2, year_label: '2026-2027' }, school: { id: 1, name: 'Maliwanag' } },
  parent: { id: 3, firstname: 'Maria', lastname: 'Reyes', display_name: 'Maria  Reyes' },
  contacts: [{ type: 'phone', value: '0900' }],
  children: [child],
  siblings: [],
  summary: { children_count: 1, relationship_labels: ['Mother'] },
  permissions: { can_view_contacts: 1 },
};
const read = (changes: object) => normalizeFamilyRecord({ data: { data: { ...record, ...changes } } });

test('without listed parents, the one who has the record stands for them', () => {
  const { parents, scope } = read({});
  expect(scope.schoolYear).toEqual({ id: 2, name: '2026-2027' });
  expect(parents).toMatchObject([{ displayName: 'Maria Reyes', contacts: [{ value: '0900' }] }]);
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
