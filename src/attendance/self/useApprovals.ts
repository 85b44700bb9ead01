import { useState } from 'react';
import { announce } from '@/app/events';
import { describeRequestError } from '@/app/http/reply';
import { useLoad } from '@/app/http/useLoad';
import { deviceIsOffline } from '@/app/offline/retryable';
import {
  type AttendanceApproval,
  getAttendanceApprovals,
  type ReviewDecision,
  reviewAttendanceRequest,
} from './api';
import { useAfterStart, useKeptCurrent } from './useKeptCurrent';

async function load(signal: AbortSignal): Promise<AttendanceApproval[]> {
  if (deviceIsOffline()) throw new Error('The list stays as it was until the connection is back.');
  return getAttendanceApprovals(signal);
}

/** The check-ins that wait for this reviewer. */
export function useApprovals(every: number) {
  const list = useLoad(load, [], { enabled: useAfterStart() });
  useKeptCurrent(list, every);
  const [busy, setBusy] = useState(false);
  const [outcome, setOutcome] = useState<{ text: string; failed?: boolean } | null>(null);
  const approvals = list.data ?? [];

  /** One after the other; the first failure ends it, and what was decided before stands. */
  async function review(requests: AttendanceApproval[], decision: ReviewDecision) {
    if (busy) return;
    setBusy(true);
    setOutcome(null);
    let left = approvals;
    let unreadCount: number | undefined;
    try {
      let text = '';
      for (const request of requests) {
        const { data: reply } = await reviewAttendanceRequest(request.id, decision);
        text = reply.message || 'Attendance request closed.';
        unreadCount = reply.data?.unread_count;
        left = left.filter(({ id }) => id !== request.id);
      }
      if (requests.length > 1) text = `${requests.length} attendance confirmations approved.`;
      setOutcome({ text });
    } catch (error) {
      setOutcome({ text: describeRequestError(error), failed: true });
    }
    setBusy(false);
    if (left === approvals) return;
    list.setData(left);
    announce('nimbra:notifications-updated', { unreadCount });
    announce('nimbra:attendance:changed');
  }

  return { approvals, busy, outcome, review, clearOutcome: () => setOutcome(null) };
}
