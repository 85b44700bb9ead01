import type { Score } from '../../scores';
import type { ClassRecordLearner, GradeItem } from '../../types';

/** What this learner could reach: an attendance item counts only the meetings of their own time in the class. */
export function highestScoreFor({ highest_scores }: ClassRecordLearner, item: GradeItem): number {
  return highest_scores?.[item.id] ?? item.highest_possible_score;
}

export function scorePercentage(score: Score, highestPossible: number | null | undefined): string {
  if (score === '') return '—';
  return `${Math.round((score * 10_000) / (highestPossible || 1)) / 100}%`;
}
