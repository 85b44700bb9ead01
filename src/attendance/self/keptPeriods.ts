import { isNativeShell } from '@/app/config/config';
import { manilaDate } from '@/app/dates/clock';
import { readSnapshot, saveSnapshot } from '@/app/offline/snapshots';
import type { SelfAttendancePeriod, SelfAttendanceStatus } from './api';

/** The Android shell keeps the periods of the coming days, so that a learner can check in without connection. */

const namespace = 'attendance-prompts';

export async function cacheAttendancePrompts(actorId: number, status: SelfAttendanceStatus): Promise<void> {
  const periods = status.notification_periods ?? status.periods ?? [];
  // Today is kept also when nothing is left of it: an older copy must not offer its periods again.
  const dates = new Map<string, SelfAttendancePeriod[]>([[status.date, []]]);
  for (const period of periods) {
    const { attendance_date: date } = period;
    if (date) dates.set(date, [...(dates.get(date) ?? []), period]);
  }
  for (const [date, ofDate] of dates) {
    const other = { date, eligible: false, reason: 'offline_cached_period', period: null };
    const copy = {
      ...status,
      ...(date !== status.date && other),
      periods: ofDate,
      notification_periods: periods,
    };
    await saveSnapshot(namespace, actorId, date, copy);
  }
}

/** Today's periods as last kept. */
export async function readAttendancePrompts(actorId: number): Promise<SelfAttendanceStatus | null> {
  const snapshot = await readSnapshot<SelfAttendanceStatus>(namespace, actorId, manilaDate());
  return snapshot?.data ?? null;
}

/** Keeps each new status of a learner and has the shell remind of its periods; the same one is not kept twice. */
export function createPromptKeeper(actorId: number): (status: SelfAttendanceStatus) => Promise<void> {
  let kept = '';
  return async (status) => {
    const text = JSON.stringify(status);
    if (!isNativeShell || text === kept) return;
    kept = text;
    try {
      await cacheAttendancePrompts(actorId, status);
      const { scheduleAttendanceReminders } = await import('@/app/push/nativePush');
      await scheduleAttendanceReminders(status.notification_periods ?? status.periods ?? []);
    } catch {
      kept = '';
    }
  };
}
