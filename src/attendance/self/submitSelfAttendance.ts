import { noteSearch } from '@/app/http/underWay';
import { submitOrQueue } from '@/app/offline/submitOrQueue';
import { captureDeviceLocation } from '../deviceLocation';
import { palcLabels } from '../marks';
import {
  type SelfAttendancePeriod,
  type SelfAttendanceReply,
  type SelfAttendanceRequest,
  selfAttendancePath,
} from './api';
import { rememberSubmitted, selfCheckInStatus } from './checkInPeriods';

export type CheckInResult = {
  period: SelfAttendancePeriod;
  /** The mark in words. */
  status: string;
  /** It waits on this device for a connection. */
  queued: boolean;
  message: string;
};

/** Proves by the device's location that the learner is at school; without connection the proof is sent later. */
export async function submitSelfAttendance(
  userId: number,
  period: SelfAttendancePeriod,
): Promise<CheckInResult> {
  const { class_schedule_id, subject, time_start } = period;
  const payload: SelfAttendanceRequest = {
    class_schedule_id,
    location: await noteSearch(captureDeviceLocation({ force: true })),
  };
  const { queued, response } = await submitOrQueue<SelfAttendanceReply>({
    actorId: userId,
    method: 'post',
    endpoint: selfAttendancePath,
    payload,
    description: `${subject} attendance · ${time_start}`,
  });
  rememberSubmitted(userId, period);
  const expected = selfCheckInStatus(period);
  if (queued) {
    const message = `${expected} attendance and location proof were encrypted on this device for synchronization.`;
    return { period, status: expected, queued, message };
  }
  const { message, data } = response.data ?? {};
  // The server's clock decides, not this device's.
  const status = data?.status ? palcLabels[data.status] : expected;
  return { period, status, queued, message: message || 'Location-verified attendance recorded.' };
}
