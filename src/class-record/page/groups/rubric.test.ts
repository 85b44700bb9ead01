/*
 * Checks which criteria are named as lost when a rubric is changed, given the points that learners
 * have and the scores of other classes.
 */
import { expect, test } from 'vitest';
import type { GradeItem } from '../../types';
import { scoredCriteriaDropped } from './rubric';

const [accuracy, effort] = ['accuracy', 'effort'].map((id) => ({ id, criterion: id, points: 10 }));
const task = {
  id: 5,
  component: 'performance_task',
  title: 'Diorama',
  highest_possible_score: 20,
  rubric_criteria: [accuracy, effort],
} as GradeItem;

// A 0 counts as points, null does not, and points under item 6 say nothing about item 5. An empty
// rubric loses nothing, because the scores then stay as they are.
test.each([
  ['a scored criterion', [accuracy], { 5: { accuracy: 8, effort: 0 } }, ['effort']],
  ['one without points', [accuracy], { 5: { accuracy: 8, effort: null } }, []],
  ['one that is scored in another task', [accuracy], { 6: { effort: 4 } }, []],
  ['nothing', [effort, accuracy], { 5: { accuracy: 8, effort: 4 } }, []],
  ['the whole rubric, whose scores stay', [], { 5: { accuracy: 8, effort: 4 } }, []],
])('asks before points are lost: %s dropped', (_case, criteria, rubric_scores, lost) => {
  const after = { rubric_criteria: criteria } as Pick<GradeItem, 'rubric_criteria'>;
  expect(scoredCriteriaDropped(task, after, [{ rubric_scores }])).toEqual(lost);
});

test('asks before points of another class are lost', () => {
  // No learners are passed, so the one score elsewhere is all that makes `effort` count as scored.
  const shared = { ...task, scores_elsewhere: [{ section_name: 'Rizal (TechPro)', scores: 1 }] };
  const after = { rubric_criteria: [accuracy] } as Pick<GradeItem, 'rubric_criteria'>;
  expect(scoredCriteriaDropped(shared, after, [])).toEqual(['effort']);
});
