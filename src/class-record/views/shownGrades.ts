import { periodsOf } from '../gradingPeriods';
import type { ClassRecord, ClassRecordLearner, Grade } from '../types';

export const notYetFinal = 'Not yet final';

type Graded = Pick<ClassRecordLearner, 'term_grades' | 'finalized_elsewhere' | 'awaited_elsewhere'>;

/** Whether the learner's grade of the term is official. */
export const isFinalFor = (
  { finalized_elsewhere, awaited_elsewhere }: Graded,
  { finalized_periods }: Pick<ClassRecord, 'finalized_periods'>,
  term: number,
): boolean =>
  !awaited_elsewhere?.includes(term) &&
  [...(finalized_periods ?? []), ...(finalized_elsewhere ?? [])].includes(term);

/** Whether the teacher shows families the grades of the term before they are final. */
export const isShownEarly = (
  { shown_periods, show_partial_grades }: Pick<ClassRecord, 'shown_periods' | 'show_partial_grades'>,
  term: number,
): boolean => shown_periods?.includes(term) ?? Boolean(show_partial_grades);

/** An adviser sees the scores of a term only once their teacher has released it; the record comes without them before. */
export const showsScores = (record: ClassRecord): boolean =>
  record.viewer_mode === 'staff' ||
  Boolean(record.finalized_periods?.includes(record.period.number)) ||
  isShownEarly(record, record.period.number);

/**
 * What learners and families read of a term: a grade that the teacher still withholds is to come, and a dash stands for
 * none, also where the subject isn't taught.
 */
export function releasedGrade(record: ClassRecord, learner: Graded, term: number): Grade | string {
  const isShown =
    isFinalFor(learner, record, term) ||
    (isShownEarly(record, term) && !learner.awaited_elsewhere?.includes(term));
  if (!isShown && periodsOf(record).includes(term)) return notYetFinal;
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
