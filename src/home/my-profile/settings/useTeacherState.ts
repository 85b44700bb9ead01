/*
 * Starts two loads for a teacher's profile, own health and program review, both keyed by
 * teacher_id, and leaves them disabled for other profiles or while none has arrived.
 */
import { useLoad } from '@/app/http/useLoad';
import { getProgramReview } from '../api';
import { getOwnHealth } from '../health/api';
import type { OwnProfile } from '../records';

/** What a teacher's profile asks for beside the record itself. */
export function useTeacherState(profile: OwnProfile | undefined) {
  const enabled = profile?.profile_type === 'teacher';
  const teacher_id = profile?.teacher_id;
  const health = useLoad(getOwnHealth, [teacher_id], { enabled });
  const review = useLoad(getProgramReview, [teacher_id], { enabled });
  return { health, review };
}
