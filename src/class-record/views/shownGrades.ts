import type { ClassRecord, ClassRecordLearner, Grade } from '../types';

type Release = Pick<ClassRecord, 'finalized_periods' | 'show_partial_grades'>;

/** What learners and families read in place of a term's grade. */
export function releasedGrade(
  { finalized_periods, show_partial_grades }: Release,
  learner: Pick<ClassRecordLearner, 'term_grades'>,
  term: number,
): Grade | string {
  if (!show_partial_grades && !finalized_periods?.includes(term)) return 'Not yet final';
  return learner.term_grades?.[term] ?? '—';
}
