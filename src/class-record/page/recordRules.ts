import { namedInLine } from '@/app/personNames';
import type { ComponentWeights } from '../api';
import { termGradeOf } from '../scores';
import type { ClassRecord, UngradedLearner } from '../types';

export function totalsHundred(weights: ComponentWeights): boolean {
  const total = Object.values(weights).reduce((sum, weight) => sum + weight, 0);
  return Math.abs(total - 100) <= 0.001;
}

/** Whom a finalized term would leave without a grade. Those who have left the class are not waited for. */
export function ungradedLearners({
  ungraded_learners,
  students,
  period,
  periods,
}: ClassRecord): UngradedLearner[] {
  return (
    ungraded_learners ??
    students.filter(
      (learner) =>
        learner.exit_type !== 'dropped_out' && termGradeOf(learner, period.number, periods) === null,
    )
  );
}

export function withoutGrade(learners: readonly UngradedLearner[]): string {
  if (learners.length === 0) return '';
  const names = namedInLine(learners.map(({ name }) => name));
  return `Without a grade: ${names} (${learners.length}).`;
}
