/*
 * Checks the words for a mark: parts that are null or undefined drop out together with their
 * separators, and a null status reads "no mark".
 */
import { expect, test } from 'vitest';
import { markInWords } from './markWords';

test.each([
  [
    'Science 7',
    { status: 'late', time_in: '07:45', remarks: 'Heavy rain' },
    'Reyes, Ana · Science 7: Late, 7:45 AM, Heavy rain',
  ],
  ['Science 7', { status: null, time_in: null }, 'Reyes, Ana · Science 7: no mark'],
  [undefined, { status: 'absent', time_in: null, remarks: null }, 'Reyes, Ana: Absent'],
] as const)('of %s, a mark is told in words: %j', (subject, mark, words) => {
  expect(markInWords('Reyes, Ana', subject, { student_id: 1, ...mark })).toBe(words);
});
