/*
 * Works through check-in requests in order, counting approvals, periods marked meanwhile and
 * requests already closed, and builds one sentence from the counts. An unexpected failure ends the
 * run, and the rest stay untouched.
 */
import { describeRequestError, PartlySaved } from '@/app/http/reply';
import { replyStatus } from '@/app/http/send';
import { counted } from '@/app/ui/counted';
import type { AttendanceApproval, ReviewReply } from './api';

/** Approves one after the other and says what became of them. A colleague may have decided some of them meanwhile. */
export async function approveAll(
  requests: readonly AttendanceApproval[],
  approve: (request: AttendanceApproval) => Promise<ReviewReply>,
  onDone: (request: AttendanceApproval) => void,
): Promise<string> {
  let approved = 0;
  let closed = 0;
  const marked: string[] = [];
  const said = () =>
    [
      `${counted(approved, 'attendance confirmation')} approved.`,
      marked.length > 0 && `Marked after the check-in, and left as marked: ${marked.join('; ')}.`,
      closed > 0 && `Closed already: ${closed}.`,
    ]
      .filter(Boolean)
      .join(' ');
  for (const request of requests) {
    try {
      const { data } = await approve(request);
      // Only an explicit false counts as marked by someone else; a reply without the field counts
      // as approved.
      if (data?.written === false) marked.push(request.student.name);
      else approved += 1;
    } catch (failure) {
      if (replyStatus(failure) !== 404) {
        // With nothing approved or marked so far, the plain failure says enough. Otherwise the
        // error must also tell what was done before it.
        if (approved + marked.length === 0) throw failure;
        throw new PartlySaved(`${describeRequestError(failure)} Before that: ${said()}`, {}, failure);
      }
      closed += 1;
    }
    // Also reached after a 404, since that request is finished too.
    onDone(request);
  }
  return said();
}
