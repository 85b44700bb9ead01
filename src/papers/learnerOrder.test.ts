/*
 * Checks how learners are named, ordered and grouped on papers. The expected names show that
 * separate name fields win over a single display name, and that blank parts leave no stray comma
 * or space. Sorting reads `sex` and then `gender`, while `splitBySex` reads `sex` alone, so one
 * learner can land in different groups.
 */
import { expect, test } from 'vitest';
import { learnerSortName, sexGroupHeaderAt, sortLearnersMaleFirst, splitBySex } from './learnerOrder';

test.each([
  [
    { lastname: 'dela paz', firstname: 'ana luz', middlename: 'reyes', suffix: 'jr' },
    'DELA PAZ, Ana Luz Reyes JR',
  ],
  [{ lastname: '', last_name: 'peña', firstname: ' ' }, 'PEÑA'],
  [{ firstname: 'ana' }, 'Ana'],
  [{ name: 'reyes, ana luz' }, 'REYES, Ana Luz'],
  [{ name: 'Reyes, Juan Cruz III' }, 'REYES, Juan Cruz III'],
  [{ name: "ANA O'NEIL-LUNA" }, "Ana O'Neil-Luna"],
  [{}, ''],
])('%j is listed as %s', (learner, name) => {
  expect(learnerSortName(learner)).toBe(name);
});

test('boys come first, each group by name without regard to case and accents', () => {
  // A null sex counts as FEMALE. With accents ignored, "pena" and "Peña" are the same surname, so
  // Ada and Zoe are ordered by first name.
  const learners = [
    { name: 'Reyes, Ana', sex: 'Female' },
    { name: 'Peña, Zoe', sex: 'F' },
    { name: 'pena, Ada', sex: null },
    { name: 'Cruz, Ben', gender: 'male' },
    { name: 'Abad, Jun', sex: 'M' },
  ];
  // Sorting in place would change the caller's list; this copy reveals it.
  const before = [...learners];
  const sorted = sortLearnersMaleFirst(learners);
  expect(sorted.map(({ name }) => name)).toEqual([
    'Abad, Jun',
    'Cruz, Ben',
    'pena, Ada',
    'Peña, Zoe',
    'Reyes, Ana',
  ]);
  expect(sorted.map((_, index) => sexGroupHeaderAt(sorted, index))).toEqual(['MALE', '', 'FEMALE', '', '']);
  expect(learners).toEqual(before);
});

test('the printed groups go by sex alone and keep the order given', () => {
  const learners = [
    { id: 1, sex: 'male' },
    { id: 2, gender: 'Male' },
    { id: 3, sex: 'M' },
  ];
  const { MALE, FEMALE } = splitBySex(learners);
  // Learner 2 has only `gender`, so its missing `sex` puts it under FEMALE.
  expect([MALE, FEMALE].map((group) => group.map(({ id }) => id))).toEqual([[1, 3], [2]]);
  expect(splitBySex(undefined)).toEqual({ MALE: [], FEMALE: [] });
});
