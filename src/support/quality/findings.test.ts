/*
 * Checks how findings are gathered into queues and how they are searched and filtered. The factory
 * gives complete findings of one kind, and each test changes only the fields that it is about.
 */
import { expect, test } from 'vitest';
import type { DataQualityFinding } from '../dataQuality';
import { findingGroups, matchingFindings, noFilters, severityOf } from './findings';

const finding = (id: string, change: Partial<DataQualityFinding> = {}): DataQualityFinding => ({
  id,
  category: 'teacher_loads',
  status: 'incomplete',
  severity: 'low',
  title: 'Class without a teacher',
  explanation: '',
  path: '',
  ...change,
});

// The records of the first queue add up to 4, because 3 is taken as it is and 0 counts as one.
// Narra is listed once although two findings name it, and a finding without a section adds no
// name.
test('findings of one kind are one queue, as urgent as the most urgent of them', () => {
  const groups = findingGroups([
    finding('a', { section_name: 'Narra', records: 3 }),
    finding('b', { title: 'Another' }),
    finding('c', { section_name: 'Narra', severity: 'high', records: 0 }),
  ]);
  expect(
    groups.map((group) => [group.issues.length, group.records, group.sections, severityOf(group)]),
  ).toEqual([
    [2, 4, ['Narra'], 'high'],
    [1, 1, [], 'low'],
  ]);
});

// The first search is met by two fields together, the title and the section's name, and ignores
// case and accents: `nár` finds Narra.
test.each([
  ['teacher nár', {}, ['a']],
  ['', { severity: 'high' }, ['b']],
  ['', { category: 'sections' }, []],
])('“%s” with %o finds %s', (query, choice, found) => {
  const all = [finding('a', { section_name: 'Narra' }), finding('b', { severity: 'high' })];
  expect(matchingFindings(all, { ...noFilters, ...choice, query }).map(({ id }) => id)).toEqual(found);
});
