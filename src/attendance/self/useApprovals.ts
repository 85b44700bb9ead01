/*
 * Keeps the list of check-ins waiting for a reviewer and sends the decisions on them. The loaded
 * list passes through a filter that takes out what was decided here, so a row leaves without
 * waiting for a reload. Several reviews may run at once: each marks its own ids as busy and adds
 * its own outcome. After a decision has gone through, events tell the rest of the app.
 */
import { useState } from 'react';
import { announce } from '@/app/events';
import { decidedAtOnce, noteFailure, noteSuccess } from '@/app/http/lostAnswers';
import { describeRequestError } from '@/app/http/reply';
import { deviceIsOffline, isRefusal } from '@/app/http/retryable';
import { useAfterStart } from '@/app/http/useAfterStart';
import { useLoad } from '@/app/http/useLoad';
import type { Outcome } from '@/app/http/useOperation';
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

const none: ReadonlySet<number> = new Set();

/** The check-ins that wait for this reviewer. Each is decided by itself: nobody waits for the answer about another one. */
export function useApprovals(every: number) {
  const list = useLoad(load, [], { enabled: useAfterStart(), inDialog: true });
  usePoll(list, { every, events: ['nimbra:attendance:changed'] });
  const [decided, setDecided] = useState(none);
  const [busy, setBusy] = useState(none);
  const [outcomes, setOutcomes] = useState<(Outcome & { press: string })[]>([]);
  const approvals = (list.data ?? []).filter(({ id }) => !decided.has(id));

  /** One request, or the approval of all; the first failure ends it, and what was decided before stands. */
  async function review(requests: AttendanceApproval[], decision: ReviewDecision) {
    const [only, ...others] = requests;
    if (!only) return;
    const ids = requests.map(({ id }) => id);
    // Names this press in the outcomes and in the notes on success or failure; ids 4 and 7 give
    // "check-in 4,7". Pressing the same selection again therefore replaces its earlier failure.
    const press = `check-in ${ids}`;
    const name = others.length === 0 ? `${only.student.name}: ` : '';
    // The cast keeps TypeScript from narrowing this to the literal false, as the assignment
    // happens inside a callback.
    let isChanged = false as boolean;
    let unreadCount: number | undefined;
    const decide = async ({ id }: AttendanceApproval) => {
      const { data: reply } = await decidedAtOnce(reviewAttendanceRequest(id, decision));
      // Each reply overwrites the count, so the last one answered is announced.
      unreadCount = reply.data?.unread_count;
      return reply;
    };
    const takeOff = ({ id }: AttendanceApproval) => {
      isChanged = true;
      setDecided((before) => new Set([...before, id]));
    };
    // What has failed meanwhile is still to be read.
    const say = (text: string, failed: boolean) =>
      setOutcomes((before) => [
        { press, text: name + text, failed },
        ...before.filter((other) => other.failed && other.press !== press),
      ]);

    // Old outcomes go only when no other review is under way.
    if (busy.size === 0) setOutcomes([]);
    setBusy((before) => new Set([...before, ...ids]));
    try {
      if (others.length > 0) say(await approveAll(requests, decide, takeOff), false);
      else {
        const { message } = await decide(only);
        takeOff(only);
        say(message || 'Attendance request closed.', false);
      }
      noteSuccess(press);
    } catch (failure) {
      noteFailure(press, failure);
      say(describeRequestError(failure), true);
      if (isRefusal(failure)) void list.reload();
    }
    // Takes away just its own ids, since another review may still be busy.
    setBusy((before) => new Set([...before].filter((id) => !ids.includes(id))));
    // Also reached after a failure: when two of three were approved before it, the others must
    // still hear of those two.
    if (!isChanged) return;
    announce('nimbra:notifications-updated', { unreadCount });
    announce('nimbra:attendance:changed');
  }

  return { approvals, busy, outcomes, review, clearOutcomes: () => setOutcomes([]) };
}
