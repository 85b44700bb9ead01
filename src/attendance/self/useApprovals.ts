import { announce } from '@/app/events';
import { decidedAtOnce } from '@/app/http/lostAnswers';
import { deviceIsOffline } from '@/app/http/retryable';
import { useAfterStart } from '@/app/http/useAfterStart';
import { useLoad } from '@/app/http/useLoad';
import { useOperation } from '@/app/http/useOperation';
import { usePoll } from '@/app/http/usePoll';
import {
  type AttendanceApproval,
  getAttendanceApprovals,
  type ReviewDecision,
  reviewAttendanceRequest,
} from './api';
import { approveAll } from './approveAll';

async function load(signal: AbortSignal): Promise<AttendanceApproval[]> {
  if (deviceIsOffline()) throw new Error('The list stays as it was until the connection is back.');
  return getAttendanceApprovals(signal);
}

/** The check-ins that wait for this reviewer. */
export function useApprovals(every: number) {
  const list = useLoad(load, [], { enabled: useAfterStart(), inDialog: true });
  usePoll(list, { every, events: ['nimbra:attendance:changed'] });
  const { busy, outcome, run, clear } = useOperation(list.reload);
  const approvals = list.data ?? [];

  /** One request, or the approval of all; the first failure ends it, and what was decided before stands. */
  async function review(requests: AttendanceApproval[], decision: ReviewDecision) {
    let left = approvals;
    let unreadCount: number | undefined;
    await run('review', async () => {
      const decide = async ({ id }: AttendanceApproval) => {
        const { data: reply } = await decidedAtOnce(reviewAttendanceRequest(id, decision));
        unreadCount = reply.data?.unread_count;
        return reply;
      };
      const takeOff = ({ id }: AttendanceApproval) => {
        left = left.filter((request) => request.id !== id);
      };
      const [only, ...others] = requests;
      if (!only || others.length > 0) return approveAll(requests, decide, takeOff);
      const { message } = await decide(only);
      takeOff(only);
      return message || 'Attendance request closed.';
    });
    if (left === approvals) return;
    list.setData(left);
    announce('nimbra:notifications-updated', { unreadCount });
    announce('nimbra:attendance:changed');
  }

  return {
    approvals,
    busy: busy !== null,
    outcome,
    review,
    clearOutcome() {
      if (!busy) clear();
    },
  };
}
