import type { CompletionField } from '@/app/ui/completion';
import type { HealthMeasurement } from '@/health/api';
import type { ProfileLearner } from './records';

/**
 * What a learner's profile should hold; details that the server keeps from the reader aren't counted. `terms` are those
 * that have begun, or none for who may not know the learner's health.
 */
export function completionFields(
  learner: ProfileLearner,
  history: Pick<HealthMeasurement, 'term' | 'review_status'>[] = [],
  terms: number[] = [],
): CompletionField[] {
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
