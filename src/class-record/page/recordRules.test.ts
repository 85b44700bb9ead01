/*
 * Checks the rules that decide which scores can be typed, which grid column an item gets, and
 * which learners or items a warning names. Most tests take a fresh record from `testRecord`,
 * change a few learners or items in place and compare the resulting text or ids. The lock, column
 * and rubric tests instead build on the shared `item`, which they spread into copies and never
 * modify.
 */
import { expect, test } from 'vitest';
import type { GradeItem } from '../types';
import { scorePercentage } from './dialogs/scorePercentage';
import { gridColumns, newColumn } from './grid/gridColumns';
import { rubricEntry } from './groups/sharedScores';
import { blankCriteria, blankScores, totalsHundred, ungradedLearners } from './recordRules';
import { scoreLock } from './scoreLocks';
import { testRecord } from './testRecord';

test.each([
  [33.33, 33.33, 33.34, true],
  [33.33, 33.33, 33.33, false],
  [50, 50, 0, true],
])('weights %d, %d and %d', (written_work, performance_task, quarterly_exam, accepted) => {
  expect(totalsHundred({ written_work, performance_task, quarterly_exam })).toBe(accepted);
});

const item: GradeItem = { id: 1, component: 'performance_task', title: 'Play', highest_possible_score: 20 };
const pairs: GradeItem = {
  ...item,
  assignment_mode: 'pair',
  assignment_groups: [{ name: 'Pair 1', student_ids: [5, 6] }],
};

// The pair locks learner 5, who is in it, but not learner 7, who is in no group. Individual
// grading lifts the lock even for a member.
test.each([
  ['a plain item', true, item, 5, ''],
  ['a closed record', false, item, 5, 'This class record is read-only.'],
  [
    'attendance',
    true,
    { ...item, source_type: 'attendance' as const },
    5,
    'This score is synchronized from attendance.',
  ],
  ['a pair', true, pairs, 5, 'Use the activity’s group grading controls to change this shared score.'],
  ['a learner outside every pair', true, pairs, 7, ''],
  ['members scored one by one', true, { ...pairs, allow_individual_grading: true }, 5, ''],
])('locks: %s', (_, open, scored, learner, reason) => {
  expect(scoreLock(open, scored, { id: learner })).toBe(reason);
});

test('numbers the columns that are shown', () => {
  const items = [item, { ...item, id: 2 }, { ...item, id: 3, component: 'written_work' as const }];
  const all = gridColumns(items);
  // Each component takes its items plus three more columns, even without items: written work with
  // one item fills 1 to 4, performance tasks with two fill 5 to 9, and the empty exam 10 to 12, so
  // the initial grade lands on 13.
  expect(all.components.map(({ start }) => start)).toEqual([1, 5, 10]);
  expect([all.initialGrade, all.termGrade]).toEqual([13, 14]);
  expect(gridColumns(items, 'performance_task')).toMatchObject({
    components: [{ start: 1 }],
    initialGrade: 6,
  });
});

test('an item that joins the others is found, another record is not taken for one', () => {
  const [before, after] = [[item], [item, { ...item, id: 2 }]].map((items) => gridColumns(items));
  const other = gridColumns([3, 4].map((id) => ({ ...item, id })));
  if (!before || !after) throw new Error('no columns');
  // With no written work, performance tasks start at 4, so the second item stands in column 5.
  expect(newColumn(before, after)).toBe(5);
  // Neither a removed item nor a record with the same number of items but other ids counts as an
  // addition.
  expect([newColumn(after, before), newColumn(after, other)]).toEqual([null, null]);
});

test('a rubric score is the sum of the points, a blank criterion counting nothing', () => {
  const [learner] = testRecord().students;
  if (!learner) throw new Error('no learner');
  const criteria = ['clarity', 'depth'].map((id) => ({ id, criterion: id, points: 10 }));
  const task = { ...item, rubric_enabled: true, rubric_criteria: criteria };
  // One criterion has been dropped since.
  const scored = { ...learner, rubric_scores: { 1: { clarity: 4, depth: 3, dropped: 5 } } };
  // Clarity keeps its 4 while depth is blanked. Counting the dropped criterion's 5 would make the
  // score 9.
  expect(rubricEntry(scored, task, { depth: '' })).toMatchObject({
    score: 4,
    rubric_scores: { clarity: 4, depth: null },
  });
  // With every criterion blank the score is null, not 0, so the learner counts as unscored.
  expect(rubricEntry(scored, task, { clarity: '', depth: '' }).score).toBeNull();
});

// A blank score gives a dash, and a missing highest score gives what a highest score of 1 would.
test.each([
  [17, 30, '56.67%'],
  ['', 30, '—'],
  [2, null, '200%'],
] as const)('%s of %s is %s', (score, highest, text) => {
  expect(scorePercentage(score, highest)).toBe(text);
});

test('names who would be left without a grade, as the server knows it or the record shows it', () => {
  const record = testRecord({ learners: 3 });
  const [first, second] = record.students;
  if (!first || !second) throw new Error('no learners');
  first.summary = { term_grade: 88 };
  second.exit_type = 'dropped_out';
  // Learner 1 has a term grade in the summary and learner 2 has dropped out, which leaves learner
  // 3.
  expect(ungradedLearners(record).map(({ id }) => id)).toEqual([3]);
  // A list from the server replaces the computed one, even when it names somebody who isn't among
  // the students.
  expect(ungradedLearners({ ...record, ungraded_learners: [{ id: 9, name: 'Ana' }] })).toHaveLength(1);
});

test('names the assessments with blank scores, but of nobody who has left or was away', () => {
  const record = testRecord({ learners: 4 });
  const [first, second, third, fourth] = record.students;
  Object.assign(record.items[1] ?? {}, { date_given: '2026-06-12' });
  const times_away = [{ last: '2026-06-10', back: '2026-06-15' }];
  Object.assign(fourth ?? {}, { scores: { 1: 5 }, times_away });
  if (first) first.scores = { 1: 0, 2: null };
  if (second) second.scores = { 1: 5 };
  Object.assign(third ?? {}, { scores: {}, exit_type: 'dropped_out', attendance_end_date: '2026-06-19' });
  // Quiz 2 lacks a score for learner 1 (null) and learner 2 (no entry). Learner 3 has left, and
  // learner 4 was away on its date. Quiz 1 isn't named, because a 0 is a score.
  expect(blankScores(record)).toBe('Blank scores don’t count: Quiz 2 (2 learners).');
});

test('names whose rubric lacks points, but nobody scored without any, not at all, or who has left', () => {
  const record = testRecord({ learners: 5, items: 1 });
  const rubric_criteria = ['clarity', 'depth'].map((id) => ({ id, criterion: id, points: 10 }));
  Object.assign(record.items[0] ?? {}, { title: 'Diorama', rubric_enabled: true, rubric_criteria });
  // The skipped fourth learner keeps the default score of 1 without any rubric points, and so
  // stands for a score given without the rubric.
  const [half, whole, unscored, , left] = record.students;
  Object.assign(half ?? {}, { scores: { 1: 8 }, rubric_scores: { 1: { clarity: 8, depth: null } } });
  // A depth of 0 is points given, unlike the null above, so this learner isn't named.
  Object.assign(whole ?? {}, { scores: { 1: 8 }, rubric_scores: { 1: { clarity: 8, depth: 0 } } });
  Object.assign(unscored ?? {}, { scores: {} });
  const exit = { exit_type: 'transferred_out', attendance_end_date: '2026-06-19' };
  Object.assign(left ?? {}, { scores: { 1: 8 }, rubric_scores: { 1: { clarity: 8 } }, ...exit });
  expect(blankCriteria(record)).toBe('Criteria without points count as 0: Diorama (Learner 1).');
});
