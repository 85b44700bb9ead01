/*
 * Checks the wording at its edges: nothing answered, a single blank that needs the singular, and
 * no blanks left.
 */
import { expect, test } from 'vitest';
import { blanksText } from './handInQuestions';

test.each([
  [0, '34 of 34 questions are blank.'],
  [31, '3 of 34 questions are blank.'],
  [33, '1 of 34 questions is blank.'],
  [34, 'You have answered every question.'],
])('with %i of 34 questions answered', (answered_count, text) => {
  expect(blanksText({ answered_count, question_count: 34 })).toBe(text);
});
