/*
 * Checks which of two teachers' records of one term countingTerms keeps, with the pair given in
 * both orders so that position can't decide the outcome.
 */
import { expect, test } from 'vitest';
import { termSummaries } from './grades.ts';
import { countingTerms, type LearnerTerm } from './subjectYear.ts';

/**
 * Written work carries the whole grade, so a score for item 2, a performance task, leaves the term
 * begun but without a grade.
 */
const weights = { written_work: 100, performance_task: 0, quarterly_exam: 0 };
const summaryOf = termSummaries(
  [
    { id: 1, component: 'written_work', exam_type: null, highest_possible_score: 100 },
    { id: 2, component: 'performance_task', exam_type: null, highest_possible_score: 100 },
  ],
  { weights, exam_distribution: {} },
);
const record = (scores: Record<number, number>, more: Partial<LearnerTerm> = {}): LearnerTerm => ({
  period: 2,
  summary: summaryOf((item) => scores[item]),
  isFinal: false,
  isShown: true,
  isProvisional: false,
  ...more,
});
const empty = record({});
const begun = record({ 2: 80 });
const graded = record({ 1: 85 });

// Each row names the record that must win first and its rival second.
test.each([
  ['with the grade', graded, record({}, { isFinal: true })],
  ['that is final', record({ 1: 90 }, { isFinal: true }), graded],
  ['with scores, while there is no grade', begun, empty],
])('of two teachers’ records of a term, the one %s counts', (_, counting, other) => {
  expect(countingTerms([counting, other])).toEqual([counting]);
  expect(countingTerms([other, counting])).toEqual([counting]);
});
