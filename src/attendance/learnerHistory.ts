/*
 * Loads a learner's history within the section first, and once more without it when the server
 * answers that the learner isn't there; other failures go on to the caller.
 */
import { describeRequestError } from '@/app/http/reply';
import { type AttendanceHistory, getAttendanceHistory } from './api';

type Request = Parameters<typeof getAttendanceHistory>;

/** A learner who has changed sections is found without the section. */
export async function findAttendanceHistory(
  studentId: Request[0],
  { section_id, ...params }: Request[1],
  call?: Request[2],
): Promise<AttendanceHistory> {
  try {
    return await getAttendanceHistory(studentId, { ...params, section_id }, call);
  } catch (failure) {
    const text = describeRequestError(failure, '').toLowerCase();
    // Without a section the second request would equal the first.
    if (!section_id || !text.includes('learner not found in this section')) throw failure;
    return getAttendanceHistory(studentId, params, call);
  }
}
