import type { ClassRecord, GradeWeights } from './types';

/** The terms of the school year. */
export function periodsOf({ periods }: Pick<ClassRecord, 'periods'>): number[] {
  return periods ?? [1, 2, 3];
}

/** The component weights in force in a term. */
export function weightsIn(
  { period_weights, weights }: Pick<ClassRecord, 'period_weights' | 'weights'>,
  period: number,
): GradeWeights {
  return period_weights?.[period] ?? weights;
}
