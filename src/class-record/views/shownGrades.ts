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
