/*
 * Checks the wording of the check-in card: which label wins when several could apply, and when the
 * text foretells the mark.
 */
import { expect, test } from 'vitest';
import { setClock } from '@/app/dates/clock';
import type { SelfAttendanceStatus } from './api';
import { cardText, settledLabel } from './checkInCard';

// The first two rows set conflicting fields on purpose, to fix the order: no class, then pending,
// then recorded. A rejected request gives no label, so the learner may try again.
test.each<[string, Partial<SelfAttendanceStatus>]>([
  ['No class today', { reason: 'no_class_day', eligible: true, request: { status: 'pending' } }],
  ['Finishing verification', { request: { status: 'pending' }, eligible: true, already_recorded: true }],
  ['Already recorded', { reason: 'already_recorded' }],
  ['Already recorded', { already_recorded: true }],
  ['', { eligible: true, request: { status: 'rejected' } }],
])('%j for %j', (label, status) => {
  expect(settledLabel({ date: '2026-10-05', eligible: false, ...status })).toBe(label);
});

test('says what a check-in brings now, while there is one to make', () => {
  // 07:50 is twenty minutes after the 07:30 start, the first minute that counts as Absent.
  const restoreClock = setClock(() => new Date('2026-10-05T07:50:00+08:00'));
  const period = {
    class_schedule_id: 1,
    attendance_date: '2026-10-05',
    subject: 'Mathematics',
    time_start: '07:30',
    time_end: '08:15',
  };
  const [open, closed] = [true, false].map((eligible) => cardText({ date: '2026-10-05', eligible, period }));
  // Put back before the assertions, so that a failing one cannot leave the clock set for later
  // tests.
  restoreClock();
  expect(open).toMatch(/^Current result: Absent\. Confirm your/);
  expect(closed).toMatch(/^Confirm your/);
});
