/*
 * Turns one learner's record into a list of labelled values from which the interface can tell how
 * complete the profile is. The result depends on the arguments alone: nothing is fetched or kept.
 * The fixed entries come first, followed by one entry for each number in `terms`.
 */
import type { CompletionField } from '@/app/ui/completion';
import type { HealthMeasurement } from '@/health/records';

type Text = string | null;

/**
 * A key that is absent differs from one that is null: for `birthdate` and `other_info_completed`,
 * absence hides the entry, while null leaves it visible and unfilled.
 */
type CountedLearner = {
  lrn?: Text;
  firstname?: Text;
  lastname?: Text;
  sex?: Text;
  birthdate?: Text;
  grade_level?: number | string | null;
  section_id?: number | null;
  enrollment_status?: Text;
  enrollment_date?: Text;
  profile_photo_ready?: boolean | number | null;
  other_info_completed?: boolean;
};

/**
 * What a learner's profile should hold; details that the server keeps from the reader aren't counted. `terms` are those
 * that have begun, or none for who may not know the learner's health.
 */
export function learnerCompletion(
  learner: CountedLearner,
  history: Pick<HealthMeasurement, 'term' | 'review_status'>[] = [],
  terms: number[] = [],
): CompletionField[] {
  // The row's term is converted before the strict comparison, so "2" matches 2. With terms [1, 2]
  // and one approved row for term 1, the entries are true and false; a row with another status
  // doesn't count.
  const isApproved = (term: number) =>
    history.some((row) => Number(row.term) === term && row.review_status === 'approved');
  return [
    { label: 'LRN', value: learner.lrn },
    { label: 'first name', value: learner.firstname },
    { label: 'last name', value: learner.lastname },
    { label: 'sex', value: learner.sex },
    { label: 'birthdate', value: learner.birthdate, visible: 'birthdate' in learner },
    { label: 'grade level', value: learner.grade_level },
    { label: 'section', value: learner.section_id },
    { label: 'enrollment status', value: learner.enrollment_status },
    { label: 'enrollment date', value: learner.enrollment_date },
    { label: 'profile photo', value: Boolean(learner.profile_photo_ready) },
    {
      label: 'other learner information',
      value: Boolean(learner.other_info_completed),
      visible: 'other_info_completed' in learner,
    },
    ...terms.map((term) => ({ label: `Term ${term} approved health record`, value: isApproved(term) })),
  ];
}
