/*
 * Pins how field names such as `q4:7_answer` are tied to their questions when answers are listed,
 * counted and merged.
 */
import { expect, test } from 'vitest';
import { countAnsweredQuestions, withAnswers, withSlots } from './responses';

// The second row catches a sort by text, which would put 10 before 9. A name without a question
// gives slot 0, which is filtered out.
test.each([
  [
    'slots 7, 2, 5 and 2 again',
    { 'q4:7_answer': 'a', 'q4:2_sub0': '1', 'q4:5_a': '', 'q4:2_sub1': '2' },
    '2,5,7',
  ],
  ['ten after nine', { 'q4:10_answer': 'a', 'q4:9_answer': 'b' }, '9,10'],
  ['no question at all', { other: 'a' }, undefined],
])('the answers name their questions: %s', (_, responses, slots) => {
  expect(withSlots(responses).slots).toBe(slots);
});

test('a question is answered by its own fields, not by what the system notes about it', () => {
  const responses = {
    'q4:1_:sequencecheck': '1',
    'q4:1_flagged': '0',
    'q4:1_answer': ' ',
    'q4:2_sub0': '3',
    'q4:2_sub1': '1',
    'q4:3_answer': '0',
    slots: '1,2,3',
  };
  // Questions 2 and 3 count: two fields of one question count once, '0' is an answer, a blank is
  // not.
  expect(countAnsweredQuestions(responses)).toBe(2);
});

test('a choice that was taken back is gone, and earlier pages stay', () => {
  const known = { 'q4:1_answer': 'x', 'q4:2_choice0': '1', 'q4:2_choice1': '1' };
  expect(withAnswers(known, { 'q4:2_flagged': '0', 'q4:2_choice1': '1' })).toEqual({
    'q4:1_answer': 'x',
    'q4:2_flagged': '0',
    'q4:2_choice1': '1',
  });
});
