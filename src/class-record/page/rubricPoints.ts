import type { Score, ScoreEntry } from '../scores';
import type { ClassRecordLearner, GradeItem } from '../types';

/** What a learner's points for one criterion make of the score: the sum of all criteria. */
export function rubricEntry(
  learner: ClassRecordLearner,
  item: GradeItem,
  criterionId: string,
  points: Score,
): ScoreEntry {
  const rubric_scores = {
    ...learner.rubric_scores?.[item.id],
    [criterionId]: points === '' ? null : points,
  };
  const score = Object.values(rubric_scores).reduce<number>((sum, value) => sum + Number(value ?? 0), 0);
  return { student_id: learner.id, grade_item_id: item.id, score, rubric_scores };
}
