/*
 * Checks how many points given answers earn for most kinds of question, and which form fields
 * count for an attempt.
 */
import { expect, test } from 'vitest';
import { type Answers, pointsFor, type Question, slotOf } from './questions.ts';

const text = '';
const choices = ['a', 'b', 'c', 'd'];
const several: Question = { kind: 'several', text, points: 2, choices, answers: [0, 2] };
const typed: Question = { kind: 'text', text, points: 1, accepted: ['2500', 'an element'] };
/**
 * Select options are numbered from 1, so the right values are "3", "1" and "2". The case below
 * sends "4" for the last and earns 3 × 2/3 = 2.
 */
const pairs: Question = {
  kind: 'pairs',
  text,
  points: 3,
  items: ['x', 'y', 'z'],
  choices,
  answers: [2, 0, 1],
};
const gaps: Question = { kind: 'gaps', text, points: 2, gaps: [{ accepted: ['5'] }, { choices, answer: 3 }] };

// Each wrong tick cancels a right one: with 0, 2 and 3 ticked, two right minus one wrong leaves 1
// of 2, so 1 of 2 points.
test.each<[string, Question, Answers, number]>([
  ['the right choice', { kind: 'choice', text, points: 1, choices, answer: 0 }, { answer: '0' }, 1],
  ['no choice', { kind: 'choice', text, points: 1, choices, answer: 0 }, {}, 0],
  ['half of the right ones', several, { choice0: '1' }, 1],
  ['a wrong one beside the right ones', several, { choice0: '1', choice2: '1', choice3: '1' }, 1],
  ['everything ticked', several, { choice0: '1', choice1: '1', choice2: '1', choice3: '1' }, 0],
  ['a number with a comma', typed, { answer: ' 2,500 ' }, 1],
  ['other capitals', typed, { answer: 'An  Element' }, 1],
  ['nothing typed', typed, { answer: ' ' }, 0],
  ['two pairs of three', pairs, { sub0: '3', sub1: '1', sub2: '4' }, 2],
  ['one gap of two', gaps, { sub0: '5', sub1: '1' }, 1],
])('%s', (_, question, given, points) => {
  // Cases use short names; `answer` becomes `q7:4_answer`, for attempt 7 and slot 4.
  const answers = Object.fromEntries(Object.entries(given).map(([name, value]) => [`q7:4_${name}`, value]));
  expect(pointsFor(question, answers, 7, 4)).toBe(points);
});

// `q7:4` fails because a field name must follow the slot.
test('a field belongs to its own attempt', () => {
  expect(['q7:4_answer', 'q8:4_answer', 'q7:4', 'slots'].map((name) => slotOf(7, name))).toEqual([
    4,
    null,
    null,
    null,
  ]);
});
