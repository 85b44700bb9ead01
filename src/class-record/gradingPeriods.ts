import type { ClassRecord, GradeWeights } from './types';

type Periods = Pick<ClassRecord, 'periods' | 'year_periods'>;

/** The terms that the record can open. */
export const ownPeriodsOf = ({ periods }: Periods): number[] => periods ?? [1, 2, 3];

/** The terms whose grades make the final one. */
export const periodsOf = (record: Periods): number[] => record.year_periods ?? ownPeriodsOf(record);

/** The component weights in force in a term. */
export function weightsIn(
  { period_weights, weights }: Pick<ClassRecord, 'period_weights' | 'weights'>,
  period: number,
): GradeWeights {
  return period_weights?.[period] ?? weights;
}
