import type { AccessFlags } from '@/app/access/types';
import { isSecureAddress } from '@/app/secureAddress';
import { useAuth } from '@/app/session/useAuth';
import { ApprovalReview } from './self/ApprovalReview';
import { CheckInPrompt } from './self/CheckInPrompt';

/** On every page: offers learners to check in, and shows staff and beadles the check-ins that wait for them. */
export function SelfAttendancePrompt({ access }: { access: AccessFlags }) {
  const { user } = useAuth();
  const { isStudent, isStaff, isBeadle } = access;
  return (
    <>
      {/* Where browsers give no location, it would come up in each period for nothing. */}
      {user && isStudent && isSecureAddress() && <CheckInPrompt userId={user.id} />}
      {user && (isStaff || isBeadle) && (
        <ApprovalReview userId={user.id} every={isStudent ? 15_000 : 12_000} />
      )}
    </>
  );
}
