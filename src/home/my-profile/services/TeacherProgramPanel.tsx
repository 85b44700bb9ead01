/*
 * Embeds the review of a teacher's program in a card, for the profile's own user_id, and passes
 * onChanged through untouched.
 */
import type { ComponentProps } from 'react';
import { Card } from '@/app/ui/Card';
import { TeacherProgramReview } from '@/scheduling/TeacherProgramReview';
import type { OwnProfile } from '../records';

/**
 * The callback's type is taken from the review component, so the two can't drift apart.
 */
type Props = {
  profile: Pick<OwnProfile, 'user_id'>;
  /** Gets every review that was loaded. */
  onChanged: ComponentProps<typeof TeacherProgramReview>['onChanged'];
};

export const TeacherProgramPanel = ({ profile: { user_id }, onChanged }: Props) => (
  <Card>
    <TeacherProgramReview embedded userId={user_id} onChanged={onChanged} />
  </Card>
);
