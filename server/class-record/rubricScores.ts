import { rubricScore } from '../../src/class-record/rubrics.ts';
import type { RubricCriterion } from '../../src/class-record/types.ts';
import { invalid } from '../core/errors.ts';
import type { Call } from '../core/request.ts';
import { idList } from '../directory/reach.ts';

/** `rubric_scores` as stored: points by criterion, as JSON. */
export type ScoreByRubric = { score: number | null; rubric_scores: string | null };

/** A score by its points alone. What a criterion had that was dropped since counts no longer. */
export function byRubric(
  criteria: readonly RubricCriterion[],
  { score, rubric_scores }: ScoreByRubric,
): ScoreByRubric {
  const given: Record<string, number> = JSON.parse(rubric_scores ?? '{}');
  const kept = Object.entries(given).filter(([id]) => criteria.some((criterion) => criterion.id === id));
  if (kept.length === 0) return { score, rubric_scores: null };
  const points = Object.fromEntries(kept);
  return { score: rubricScore(criteria, points), rubric_scores: JSON.stringify(points) };
}

export function requirePointsInRange(
  criteria: readonly RubricCriterion[],
  rubricScores: string | null,
): void {
  const given: Record<string, number> = JSON.parse(rubricScores ?? '{}');
  const tooHigh = criteria.find(({ id, points }) => (given[id] ?? 0) > points);
  if (!tooHigh) return;
  throw invalid({
    scores: [`The points for “${tooHigh.criterion}” must be from 0 to ${tooHigh.points}.`],
  });
}

/**
 * What the audit log says of a learner's score that has become another one. Before is null for one that was cleared, and
 * undefined where there was none.
 */
export function scoreCorrection(learner: number, before: number | null | undefined, score: number | null) {
  if (before === undefined || before === score) return null;
  const inWords = (one: number | null) => String(one ?? 'no score');
  return { action: 'correct_score' as const, learner, was: inWords(before), is: inWords(score) };
}

/** Once a task has other criteria for these learners. When the scores were typed stays as it was: a later delivery may still be newer. */
export function scoreAnew(
  { db, corrections, recordedAt }: Call,
  itemId: number,
  learners: number[],
  { title, within, criteria }: { title: string; within: string; criteria: readonly RubricCriterion[] },
): void {
  const rows = db.all<ScoreByRubric & { learner_id: number }>(
    `SELECT learner_id, score, rubric_scores FROM grade_scores
     WHERE item_id = ? AND rubric_scores IS NOT NULL AND learner_id IN (SELECT value FROM json_each(?))`,
    [itemId, idList(learners)],
  );
  for (const { learner_id, ...before } of rows) {
    requirePointsInRange(criteria, before.rubric_scores);
    const { score, rubric_scores } = byRubric(criteria, before);
    db.run('UPDATE grade_scores SET score = ?, rubric_scores = ? WHERE item_id = ? AND learner_id = ?', [
      score,
      rubric_scores,
      itemId,
      learner_id,
    ]);
    const replaced = scoreCorrection(learner_id, before.score, score);
    if (replaced) corrections.made.push({ ...replaced, of: title, within, recordedAt });
  }
}
