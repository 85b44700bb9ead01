/*
 * Puts the learner's other-information form in a card, and shows no card when the profile has no
 * student_id.
 */
import { LearnerOtherInfoForm } from '@/app/prompts/LearnerOtherInfoForm';
import { Card } from '@/app/ui/Card';
import type { OwnProfile } from '../records';

type Props = { profile: Pick<OwnProfile, 'student_id'> };

export const OtherInformationPanel = ({ profile: { student_id } }: Props) =>
  student_id && (
    <Card>
      <LearnerOtherInfoForm studentId={student_id} />
    </Card>
  );
