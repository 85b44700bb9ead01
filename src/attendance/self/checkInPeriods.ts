import { manilaDate, now } from '@/app/dates/clock';
import { changeOutbox, outboxOf } from '@/app/saving/outbox';
import { pageStorage, readStorageSafely, writeStorageSafely } from '@/app/storage';
import { palcLabels } from '../marks';
import { checkInMark } from '../periodTimes';
import {
  type SelfAttendancePeriod,
  type SelfAttendanceRequest,
  type SelfAttendanceStatus,
  selfAttendancePath,
} from './api';

type PeriodId = Pick<SelfAttendancePeriod, 'attendance_date' | 'class_schedule_id'>;

/** Classmates may share a device: what one has answered the other is still asked. */
const idOf = (userId: number, { attendance_date, class_schedule_id }: PeriodId) =>
  `${attendance_date || manilaDate()}.${class_schedule_id}.${userId}`;

/** Holds that the learner said "Not now", for this browser session. */
const attendancePromptKey = (userId: number, period: PeriodId) =>
  `nimbra.attendance.prompt.${idOf(userId, period)}`;

/** Holds when the learner checked in from this device, also while the check-in still waits for the server. */
const attendanceSubmittedKey = (userId: number, period: PeriodId) =>
  `nimbra.attendance.submitted.${idOf(userId, period)}`;

export function rememberDismissed(userId: number, period: PeriodId): void {
  writeStorageSafely(pageStorage('session'), attendancePromptKey(userId, period), '1');
}

export function rememberSubmitted(userId: number, period: PeriodId): void {
  writeStorageSafely(pageStorage('local'), attendanceSubmittedKey(userId, period), now().toISOString());
  // This one takes the place of those that were refused before.
  const refused = undelivered(userId, period).filter(({ status }) => status === 'failed');
  if (refused.length > 0) void changeOutbox({ removed: refused.map(({ id }) => id) });
}

/** The check-ins for a period that this device has not delivered. */
const undelivered = (userId: number, { attendance_date, class_schedule_id }: PeriodId) =>
  outboxOf(userId).filter(
    ({ endpoint, payload, created_at }) =>
      endpoint === selfAttendancePath &&
      (payload as SelfAttendanceRequest).class_schedule_id === class_schedule_id &&
      manilaDate(new Date(created_at)) === (attendance_date || manilaDate()),
  );

const submittedAt = (userId: number, period: PeriodId) =>
  readStorageSafely(pageStorage('local'), attendanceSubmittedKey(userId, period));

/** What waited on this device may have come from too far away: by now the learner may be at school. */
function isSubmitted(userId: number, period: PeriodId): boolean {
  const sent = undelivered(userId, period);
  const wasRefused = sent.length > 0 && sent.every(({ status }) => status === 'failed');
  return submittedAt(userId, period) !== null && !wasRefused;
}

/** The server's answer may be this much older than a check-in that has just arrived. */
const justNow = 60_000;

/** When the school still asks for a check-in that neither waits here nor has just left, the device has lost it. */
const isOnItsWay = (userId: number, period: PeriodId, at: Date) =>
  isSubmitted(userId, period) &&
  (undelivered(userId, period).length > 0 ||
    at.getTime() - Date.parse(submittedAt(userId, period) ?? '') < justNow);

export const isDismissed = (userId: number, period: PeriodId) =>
  readStorageSafely(pageStorage('session'), attendancePromptKey(userId, period)) !== null;

function isOpen({ prompt_opens_at, prompt_closes_at }: SelfAttendancePeriod, at: Date): boolean {
  const time = at.getTime();
  return Date.parse(prompt_opens_at ?? '') <= time && time <= Date.parse(prompt_closes_at ?? '');
}

/** Also once the next class is open: a check-in for this one would record an absence. */
export const isOver = (period: SelfAttendancePeriod, ofDay?: SelfAttendancePeriod[] | null): boolean =>
  Date.parse(period.prompt_closes_at ?? '') < now().getTime() ||
  Boolean(ofDay?.some((one) => one.time_start > period.time_start && isOpen(one, now())));

/** The period that can be checked in for now, if this device has not sent it yet: of two, the one that begins. */
function openPromptPeriod(
  userId: number,
  periods: SelfAttendancePeriod[] | null | undefined,
  at: Date = now(),
): SelfAttendancePeriod | null {
  const latest = periods?.findLast((period) => isOpen(period, at));
  return latest && !isSubmitted(userId, latest) ? latest : null;
}

/**
 * The period to ask the learner about. What the server calls open is open, whatever this device's clock says; a copy
 * kept for work without connection may be hours old, so there the clock decides.
 */
export function periodToOffer(
  userId: number,
  status: SelfAttendanceStatus,
  { offline, at = now() }: { offline: boolean; at?: Date },
): SelfAttendancePeriod | null {
  if (status.reason === 'no_class_day') return null;
  const current = status.eligible && !offline ? status.period : null;
  const isCurrent = current && !isOnItsWay(userId, current, at);
  const period = isCurrent ? current : openPromptPeriod(userId, status.periods, at);
  return period && !isDismissed(userId, period) ? period : null;
}

const minute = 60_000;

/** The mark that a check-in at this moment brings, in words. */
export function selfCheckInStatus(
  { attendance_date, time_start }: Pick<SelfAttendancePeriod, 'attendance_date' | 'time_start'>,
  at: Date = now(),
): string {
  const passed = at.getTime() - Date.parse(`${attendance_date}T${time_start}:00+08:00`);
  return palcLabels[checkInMark(passed / minute)];
}
