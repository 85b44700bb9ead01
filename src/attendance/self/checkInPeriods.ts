import { manilaDate, now } from '@/app/dates/clock';
import { pageStorage, readStorageSafely, writeStorageSafely } from '@/app/storage';
import { palcLabels } from '../marks';
import { checkInMark } from '../periodTimes';
import type { SelfAttendancePeriod, SelfAttendanceStatus } from './api';

type PeriodId = Pick<SelfAttendancePeriod, 'attendance_date' | 'class_schedule_id'>;

const idOf = ({ attendance_date, class_schedule_id }: PeriodId) =>
  `${attendance_date || manilaDate()}.${class_schedule_id}`;

/** Holds that the learner said "Not now", for this browser session. */
const attendancePromptKey = (period: PeriodId) => `nimbra.attendance.prompt.${idOf(period)}`;

/** Holds when the learner checked in from this device, also while the check-in still waits for the server. */
const attendanceSubmittedKey = (period: PeriodId) => `nimbra.attendance.submitted.${idOf(period)}`;

export function rememberDismissed(period: PeriodId): void {
  writeStorageSafely(pageStorage('session'), attendancePromptKey(period), '1');
}

export function rememberSubmitted(period: PeriodId): void {
  writeStorageSafely(pageStorage('local'), attendanceSubmittedKey(period), now().toISOString());
}

const isSubmitted = (period: PeriodId) =>
  readStorageSafely(pageStorage('local'), attendanceSubmittedKey(period)) !== null;

export const isDismissed = (period: PeriodId) =>
  readStorageSafely(pageStorage('session'), attendancePromptKey(period)) !== null;

function isOpen({ prompt_opens_at, prompt_closes_at }: SelfAttendancePeriod, at: Date): boolean {
  const time = at.getTime();
  return Date.parse(prompt_opens_at ?? '') <= time && time <= Date.parse(prompt_closes_at ?? '');
}

/** The first period that can be checked in for now and that this device has not sent yet. */
function openPromptPeriod(
  periods: SelfAttendancePeriod[] | null | undefined,
  at: Date = now(),
): SelfAttendancePeriod | null {
  return periods?.find((period) => isOpen(period, at) && !isSubmitted(period)) ?? null;
}

/**
 * The period to ask the learner about. What the server calls open is open, whatever this device's clock says; a copy
 * kept for work without connection may be hours old, so there the clock decides.
 */
export function periodToOffer(
  status: SelfAttendanceStatus,
  { offline, at = now() }: { offline: boolean; at?: Date },
): SelfAttendancePeriod | null {
  if (status.reason === 'no_class_day') return null;
  const current = status.eligible ? status.period : null;
  const isCurrent = current && (!offline || isOpen(current, at)) && !isSubmitted(current);
  const period = isCurrent ? current : openPromptPeriod(status.periods, at);
  return period && !isDismissed(period) ? period : null;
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
