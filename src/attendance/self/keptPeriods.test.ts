/*
 * Checks how a status is split into one kept copy per day. Snapshots are replaced by a map from
 * date to copy, so a later save for the same date overwrites the earlier one, which the second
 * test relies on.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import type { SelfAttendancePeriod, SelfAttendanceStatus } from './api';
import { cacheAttendancePrompts } from './keptPeriods';

/**
 * Hoisted because `vi.mock` is moved above the imports, and its factory needs the map.
 */
const kept = vi.hoisted(() => new Map<string, SelfAttendanceStatus>());
vi.mock('@/app/offline/snapshots', () => ({
  saveSnapshot: async (_namespace: string, _actor: number, date: string, data: SelfAttendanceStatus) =>
    Boolean(kept.set(date, data)),
}));
beforeEach(() => kept.clear());

const period = (id: number, attendance_date: string): SelfAttendancePeriod => ({
  class_schedule_id: id,
  attendance_date,
  subject: 'Music',
  time_start: '10:00',
  time_end: '10:45',
});

test('keeps the periods of each day apart, and only for today what the server said of the moment', async () => {
  // Id 1 appears on two dates: periods must be grouped by date, not by id.
  const today = [period(1, '2026-10-05'), period(2, '2026-10-05')];
  const later = [period(3, '2026-10-06'), period(1, '2026-10-07')];
  await cacheAttendancePrompts(7, {
    date: '2026-10-05',
    eligible: true,
    period: today[0],
    periods: today,
    notification_periods: [...today, ...later],
  });
  expect([...kept.keys()]).toEqual(['2026-10-05', '2026-10-06', '2026-10-07']);
  expect(kept.get('2026-10-05')).toMatchObject({ eligible: true, period: today[0], periods: today });
  // For another day, eligibility and current period are reset, since the server spoke only of
  // today.
  expect(kept.get('2026-10-06')).toMatchObject({
    date: '2026-10-06',
    eligible: false,
    reason: 'offline_cached_period',
    period: null,
    periods: [later[0]],
  });
});

test('a day that was called off replaces what was kept for it before', async () => {
  const monday = period(1, '2026-10-05');
  // Sent on the 4th, this already keeps the period of the 5th.
  await cacheAttendancePrompts(7, { date: '2026-10-04', eligible: false, notification_periods: [monday] });
  expect(kept.get('2026-10-05')?.periods).toEqual([monday]);
  await cacheAttendancePrompts(7, {
    date: '2026-10-05',
    eligible: false,
    reason: 'no_class_day',
    periods: [],
  });
  // The status's own date is saved even with an empty list; otherwise the earlier copy would still
  // offer its period.
  expect(kept.get('2026-10-05')).toMatchObject({ reason: 'no_class_day', periods: [] });
});
