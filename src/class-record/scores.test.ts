/*
 * Runs the score functions through tables of typed texts, rubric points and stored grades, with
 * the edge cases beside the plain ones.
 */
import { expect, test } from 'vitest';
import { clampScore, countedScore, rubricsComplete, termGradeOf } from './scores';
import type { GradeItem } from './types';

// Without a highest score there is no upper limit, so 25 stays 25; text that is no number becomes
// a blank.
test.each([
  ['-3', 20, 0],
  ['25', 20, 20],
  ['12.5', 20, 12.5],
  ['', 20, ''],
  ['ten', 20, ''],
  ['25', null, 25],
])('typing "%s" into a score of at most %s gives %j', (typed, highest, score) => {
  expect(clampScore(typed, highest)).toBe(score);
});

// "7,5 " is trimmed and its comma read as a point. "1e1" is refused although `Number` would read
// 10, and notes cut texts of more than five characters after the fourth.
test.each([
  ['15', { score: 15 }],
  ['7,5 ', { score: 7.5 }],
  ['', { score: '' }],
  ['199', { score: 20, says: '199 lowered' }],
  ['-19', { score: 0, says: '-19 raised' }],
  ['1o', { says: '1o refused' }],
  ['1 2', { says: '1 2 refused' }],
  ['1e1', { says: '1e1 refused' }],
  ['Reyes, Ana', { says: 'Reye… refused' }],
  [' ', {}],
  ['-', {}],
  ['.', {}],
])('“%s” in a field for at most 20 counts as %j', (text, expected) => {
  // `toEqual` ignores undefined properties, so `{}` expects neither a score nor a note.
  const counted = countedScore(text, 20);
  expect({ score: counted.score, says: counted.note?.brief }).toEqual(expected);
});

const essay: GradeItem = {
  id: 11,
  component: 'performance_task',
  title: 'Essay',
  highest_possible_score: 20,
  rubric_enabled: true,
  rubric_criteria: [
    { id: 'clarity', criterion: 'Clarity', points: 10 },
    { id: 'depth', criterion: 'Depth', points: 10 },
  ],
};

// Item 10 isn't among the items passed in, so no criteria are asked of it.
test.each([
  ['all criteria scored', 11, 5, { clarity: 5, depth: 0 }, true],
  ['a blank criterion', 11, 5, { clarity: 5, depth: '' as const }, false],
  ['no criteria at all', 11, 5, null, false],
  ['a blank score', 11, null, { clarity: '' as const }, true],
  ['an item without a rubric', 10, 5, null, true],
])('rubrics: %s', (_case, grade_item_id, score, rubric_scores, complete) => {
  expect(rubricsComplete([{ student_id: 1, grade_item_id, score, rubric_scores }], [essay])).toBe(complete);
});

test('the grade of a term falls back on the stored one, then on the final grade of a one-term year', () => {
  const learner = { summary: { term_grade: 88 }, term_grades: { 2: 80 }, final_grade: 91 };
  expect(termGradeOf(learner, 2, [1, 2, 3])).toBe(88);
  expect(termGradeOf({ ...learner, summary: null }, 2, [1, 2, 3])).toBe(80);
  expect(termGradeOf({ final_grade: 91 }, 1, [1])).toBe(91);
  expect(termGradeOf({ final_grade: 91 }, 1, [1, 2, 3])).toBeNull();
});
