/*
 * Checks term grades, the list of evidence a term still needs and the year's result against
 * figures worked out by hand. The six assessments and the rules at the top serve the term cases,
 * which differ only in their scores or in the weights they override. Nothing is stored between
 * cases, so their order doesn't matter.
 */
import { expect, test } from 'vitest';
import { type Assessment, finalResult, missingEvidence, termSummaries } from './grades.ts';

const rules = {
  weights: { written_work: 40, performance_task: 40, quarterly_exam: 20 },
  exam_distribution: { summative_test_1: 30, summative_test_2: 30, term_exam: 40 },
};
const item = (
  id: number,
  component: Assessment['component'],
  highest_possible_score: number,
  exam_type: Assessment['exam_type'] = null,
) => ({ id, component, highest_possible_score, exam_type });

const items = [
  item(1, 'written_work', 20),
  item(2, 'written_work', 30),
  item(3, 'performance_task', 50),
  item(4, 'quarterly_exam', 30, 'summative_test_1'),
  item(5, 'quarterly_exam', 30, 'summative_test_2'),
  item(6, 'quarterly_exam', 60, 'term_exam'),
];
type Scores = (number | null)[];
/**
 * A score is found by `id - 1`, so the items must stay numbered from 1 without a gap, in the order
 * in which a case lists its scores.
 */
const summary = (scores: Scores, given = rules) => termSummaries(items, given)((id) => scores[id - 1]);

// Examinations: 24/30, 27/30 and 45/60 are 80 %, 90 % and 75 %, by their shares 81 %.
test.each<[string, Scores, (number | null)[]]>([
  ['every score is there', [18, 27, 40, 24, 27, 45], [90, 80, 81, 84.2, 84]],
  ['a blank doesn’t count', [18, null, 40, 24, 27, 45], [90, 80, 81, 84.2, 84]],
  ['a zero counts', [18, 0, 40, 24, 27, 45], [36, 80, 81, 62.6, 63]],
  ['a component without a score', [null, null, 40, 24, 27, 45], [null, 80, 81, null, null]],
  ['an examination still to come', [18, 27, 40, 24, 27, null], [90, 80, 85, null, null]],
])('%s', (_, scores, expected) => {
  // The first three expected figures rely on the summaries being filled in the order of
  // `components`. With every score there, 45/50 and 40/50 make 90 and 80, and 36 + 32 + 16.2 gives
  // 84.2, rounded to 84.
  const { components, initial_grade, term_grade } = summary(scores);
  const percentages = Object.values(components).map(({ percentage_score }) => percentage_score);
  expect([...percentages, initial_grade, term_grade]).toEqual(expected);
});

test('a component without weight is not waited for', () => {
  // The examinations have no scores here, yet 90 and 80 at half weight each still make 85.
  const weights = { written_work: 50, performance_task: 50, quarterly_exam: 0 };
  expect(summary([18, 27, 40, null, null, null], { ...rules, weights }).term_grade).toBe(85);
  expect(missingEvidence(items.slice(0, 3), { ...rules, weights })).toEqual([]);
});

test('what a term still needs is named', () => {
  // The slice leaves the performance task and the first summative test.
  expect(missingEvidence(items.slice(2, 4), rules)).toEqual([
    'a written or oral work',
    'Summative Test 2',
    'the Term Examination',
  ]);
});

test.each<[(number | null)[], boolean, number | null, string | null]>([
  [[80, 85, 83], true, 83, 'Passed'],
  [[74, 75, 74], true, 74, 'Failed'],
  [[74, 75], true, 75, 'Passed'],
  [[80, null, 83], true, null, 'Incomplete'],
  [[80, 85, 83], false, null, null],
])('the terms %j, finalized: %s', (termGrades, allFinalized, grade, remarks) => {
  // The mean is rounded before it is judged: 74 and 75 give 74.5, which becomes 75 and passes.
  // `final_descriptor` isn't compared.
  expect(finalResult(termGrades, allFinalized)).toMatchObject({ final_grade: grade, final_remarks: remarks });
});
