import { describeRequestError, ShownError } from '@/app/http/reply';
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
  for (const request of requests) {
    try {
      const { data } = await approve(request);
      if (data?.written === false) marked.push(request.student.name);
      else approved += 1;
    } catch (failure) {
      if (replyStatus(failure) !== 404) {
        if (approved === 0) throw failure;
        throw new ShownError(`${describeRequestError(failure)} Before that: ${approvedText(approved)}`);
      }
      closed += 1;
    }
    onDone(request);
  }
  return [
    approvedText(approved),
    marked.length > 0 && `Marked after the check-in, and left as marked: ${marked.join('; ')}.`,
    closed > 0 && `Decided by someone else meanwhile: ${closed}.`,
  ]
    .filter(Boolean)
    .join(' ');
}

const approvedText = (count: number) => `${counted(count, 'attendance confirmation')} approved.`;
