import { periodsOf } from '../gradingPeriods';
import type { ClassRecord, ClassRecordLearner, Grade } from '../types';

type Graded = Pick<ClassRecordLearner, 'term_grades' | 'finalized_elsewhere' | 'awaited_elsewhere'>;

/** Whether the learner's grade of the term is official. */
export const isFinalFor = (
  { finalized_elsewhere, awaited_elsewhere }: Graded,
  { finalized_periods }: Pick<ClassRecord, 'finalized_periods'>,
  term: number,
): boolean =>
  !awaited_elsewhere?.includes(term) &&
  [...(finalized_periods ?? []), ...(finalized_elsewhere ?? [])].includes(term);

/**
 * What learners and families read of a term: a grade that the teacher still withholds is to come, and a dash stands for
 * none, also where the subject isn't taught.
 */
export function releasedGrade(record: ClassRecord, learner: Graded, term: number): Grade | string {
  const showsPartial = record.partial_periods?.includes(term) ?? record.show_partial_grades;
  const isShown =
    isFinalFor(learner, record, term) || (showsPartial && !learner.awaited_elsewhere?.includes(term));
  if (!isShown && periodsOf(record).includes(term)) return 'Not yet final';
  return learner.term_grades?.[term] ?? '—';
}

/** Each learner's subjects, both by name. */
export function releasedRows(records: readonly ClassRecord[]) {
  const rows = records.flatMap((record) => record.students.map((learner) => ({ record, learner })));
  const subjectOf = ({ record }: (typeof rows)[number]) => record.load.subject?.name ?? '';
  return rows.sort(
    (one, other) =>
      one.learner.name.localeCompare(other.learner.name) ||
      one.learner.id - other.learner.id ||
      subjectOf(one).localeCompare(subjectOf(other)),
  );
}
