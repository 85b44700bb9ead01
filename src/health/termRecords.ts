import { approvedOf, type HealthMeasurement, type LearnerHealthBundle } from './records';

export type TermRecord = {
  term: number;
  /** The term's latest approved measurement. */
  record: HealthMeasurement | null;
  awaitsReview: boolean;
  hasStarted: boolean;
  /** The date of a new measurement: today, or the nearest day of the term. */
  newDate: string;
};

/** None for who may not know the learner's health. */
export const begunTerms = (
  health: Pick<LearnerHealthBundle, 'term_windows'> | null | undefined,
  today: string,
) => (health?.term_windows ?? []).filter(({ start_date }) => start_date <= today).map(({ term }) => term);

export function termRecords(
  { history, term_windows }: Pick<LearnerHealthBundle, 'history' | 'term_windows'>,
  today: string,
): TermRecord[] {
  return [1, 2, 3].map((term) => {
    const ofTerm = history.filter((measurement) => measurement.term === term);
    const window = term_windows.find((one) => one.term === term);
    const start = window?.start_date ?? today;
    const end = window?.end_date ?? today;
    const hasStarted = start <= today;
    return {
      term,
      record: approvedOf(ofTerm).at(-1) ?? null,
      awaitsReview: ofTerm.some(({ review_status }) => review_status === 'pending'),
      hasStarted,
      newDate: hasStarted ? (end < today ? end : today) : start,
    };
  });
}
