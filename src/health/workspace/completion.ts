import type { CompletionCounts } from '../records';

/** How many of the learners have an approved measurement, in per cent. */
export const completion = ({
  learners,
  approved_measurements,
}: Pick<CompletionCounts, 'learners' | 'approved_measurements'>): number =>
  learners ? Math.round((approved_measurements / learners) * 100) : 0;
