/*
 * Checks the one-line text for a score, including a blank one, rubric points and an item that is
 * gone.
 */
import { expect, test } from 'vitest';
import { scoreInWords } from './scoreWords';
import { testRecord } from './testRecord';

const criteria = [
  { id: 'a', criterion: 'Content', points: 5 },
  { id: 'b', criterion: 'Delivery', points: 5 },
];
/**
 * The record brings quizzes 1 and 2. The rubric item is added as 3, so 9 matches nothing.
 */
const record = testRecord();
const [quiz] = record.items;
if (quiz)
  record.items.push({ ...quiz, id: 3, title: 'Speech', rubric_enabled: true, rubric_criteria: criteria });

test.each([
  ['a score', { grade_item_id: 2, score: 13 }, 'Learner 1 · Quiz 2: 13'],
  ['a score taken back', { grade_item_id: 2, score: null }, 'Learner 1 · Quiz 2: blank'],
  [
    'the points of a rubric',
    { grade_item_id: 3, score: 4, rubric_scores: { a: 4, b: null } },
    'Learner 1 · Speech: 4 (Content 4)',
  ],
  ['a score without its column', { grade_item_id: 9, score: 3 }, 'Learner 1 · Deleted item: 3'],
])('%s is told in words', (_what, entry, words) => {
  // The entry is spread last, so its own rubric points replace the null.
  expect(scoreInWords(record, { student_id: 1, rubric_scores: null, ...entry })).toBe(words);
});
