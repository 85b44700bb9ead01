/*
 * Checks how employment status is derived and how people are sorted. An explicit status wins over
 * the active flag, and a missing flag counts as resigned.
 */
import { expect, test } from 'vitest';
import { employmentStatusOf, sortPeople } from './people';

test.each([
  [{ employment_status: 'retired', is_active: 1 }, 'retired'],
  [{ is_active: 1 }, 'active'],
  [{ is_active: '0' }, 'resigned'],
  [{ is_active: false }, 'resigned'],
  [{}, 'resigned'],
])('employment of %j is %s', (person, status) => {
  expect(employmentStatusOf(person)).toBe(status);
});

test('sorts numbers by value, ignores case, and breaks ties by id in both directions', () => {
  const people = [
    { id: 3, lastname: 'ana', employee_id: 'T-10' },
    { id: 1, lastname: 'Ana', employee_id: 'T-2' },
    { id: 2, lastname: 'Bea', employee_id: 'T-1' },
  ];
  const order = (key: number, direction: 'asc' | 'desc') =>
    sortPeople(people, 'teachers', { key, direction }).map(({ id }) => id);
  expect(order(1, 'asc')).toEqual([2, 1, 3]);
  expect(order(0, 'asc')).toEqual([1, 3, 2]);
  // Descending order reverses the names but not the tie: Bea comes first, then ids 1 and 3 still
  // ascending.
  expect(order(0, 'desc')).toEqual([2, 1, 3]);
});
