/*
 * Tests which period a learner is asked to check in for, and which mark a check-in brings at a
 * given time. The cases share two periods with overlapping windows and pass the time in, while
 * submissions and dismissals go through real storage keys in stubbed stores. The last two tests
 * follow a check-in after it was sent: refused by the school, or lost by the device.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { changeOutbox, outboxOf } from '@/app/saving/outbox';
import { type SelfAttendancePeriod, type SelfAttendanceStatus, selfAttendancePath } from './api';
import { periodToOffer, rememberDismissed, rememberSubmitted, selfCheckInStatus } from './checkInPeriods';

function memory() {
  const entries = new Map<string, string>();
  return {
    getItem: (key: string) => entries.get(key) ?? null,
    setItem: (key: string, text: string) => void entries.set(key, text),
  };
}

// Fresh stores before each test, so an answer remembered in one case cannot silence the prompt in
// the next.
beforeEach(() => {
  const stores = { localStorage: memory(), sessionStorage: memory() };
  vi.stubGlobal('window', Object.assign(new EventTarget(), stores));
});
afterEach(() => {
  vi.unstubAllGlobals();
});

/**
 * The offset is written out, so the results do not depend on the time zone of the machine that
 * runs the tests.
 */
const at = (time: string) => new Date(`2026-10-05T${time}+08:00`);

function period(class_schedule_id: number, opens: string, closes: string): SelfAttendancePeriod {
  return {
    class_schedule_id,
    attendance_date: '2026-10-05',
    subject: 'Mathematics',
    time_start: '07:30',
    time_end: closes,
    prompt_opens_at: `2026-10-05T${opens}:00+08:00`,
    prompt_closes_at: `2026-10-05T${closes}:00+08:00`,
  };
}

/**
 * The windows overlap from 08:10 to 08:15, both ends included. At 08:12 both are open and the
 * later one is to be offered.
 */
const first = period(1, '07:25', '08:15');
const second = period(2, '08:10', '09:00');
const status = (rest: Partial<SelfAttendanceStatus>): SelfAttendanceStatus => ({
  date: '2026-10-05',
  eligible: false,
  periods: [first, second],
  ...rest,
});
/**
 * The server names the first period as open; online this outweighs the clock, offline only the
 * windows count.
 */
const eligible = status({ eligible: true, period: first });

// Whole minutes decide: 07:40:59 is still minute 10 and Present, 07:41:00 is Late, and minute 20
// brings Absent.
test.each([
  ['07:20:00', 'Present'],
  ['07:40:59', 'Present'],
  ['07:41:00', 'Late'],
  ['07:49:59', 'Late'],
  ['07:50:00', 'Absent'],
])('a check-in at %s for 07:30 counts as %s', (time, expected) => {
  expect(selfCheckInStatus(first, at(time))).toBe(expected);
});

type Case = {
  given: string;
  status?: SelfAttendanceStatus;
  time?: string;
  offline?: boolean;
  /**
   * Periods the learner has checked in for before the question is put; `dismissed` holds those put
   * off with "Not now".
   */
  sent?: SelfAttendancePeriod[];
  dismissed?: SelfAttendancePeriod[];
  offers: number | undefined;
};

// Cases without a time run at 07:35, when only the first period is open. At 08:15:00 both are
// open; once the second is sent, nothing is offered, as the search does not fall back to the
// first.
test.each<Case>([
  { given: 'nothing before the window', time: '07:24:59', offers: undefined },
  { given: 'a listed period from the first second', time: '07:25:00', offers: 1 },
  { given: 'the second of two open ones', time: '08:15:00', offers: 2 },
  { given: 'nothing once the second is sent', time: '08:15:00', sent: [second], offers: undefined },
  { given: 'nothing when the user said "Not now"', dismissed: [first], offers: undefined },
  { given: 'nothing without classes', status: status({ reason: 'no_class_day' }), offers: undefined },
  { given: 'what the server calls open, with a slow clock', status: eligible, time: '07:10:00', offers: 1 },
  { given: 'not what waits in the queue', status: eligible, sent: [first], offers: undefined },
  { given: 'the kept period within its window', status: eligible, offline: true, offers: 1 },
  {
    given: 'not the kept period when it is answered',
    status: eligible,
    offline: true,
    sent: [first],
    offers: undefined,
  },
  {
    given: 'not the kept period when it is over',
    status: eligible,
    offline: true,
    time: '08:20:00',
    offers: 2,
  },
  {
    given: 'the class that begins, not the kept one that is nearly over',
    status: eligible,
    offline: true,
    time: '08:12:00',
    offers: 2,
  },
])(
  'offers $given',
  ({ status: given = status({}), time = '07:35:00', offline = false, sent, dismissed, offers }) => {
    for (const answered of sent ?? []) rememberSubmitted(7, answered);
    for (const answered of dismissed ?? []) rememberDismissed(7, answered);
    expect(periodToOffer(7, given, { offline, at: at(time) })?.class_schedule_id).toBe(offers);
    // A classmate who signs in on the same device has answered nothing yet.
    const untouched = periodToOffer(8, given, { offline, at: at(time) });
    // The same status is put to user 8 after user 7 has answered. An offer must remain, which
    // shows that answers are stored per user.
    if (sent || dismissed) expect(untouched).not.toBeNull();
  },
);

test('asks again when the school has refused what had waited on the device', async () => {
  const offered = () => periodToOffer(9, eligible, { offline: false, at: at('07:40:00') })?.class_schedule_id;
  // Endpoint, class schedule id and the Manila day of `created_at` must all fit the period, or the
  // entry would not be taken for its check-in.
  const request = {
    id: 'check-in',
    actor_id: 9,
    method: 'post' as const,
    endpoint: selfAttendancePath,
    payload: { class_schedule_id: 1 },
    description: '',
    attempts: 1,
    last_error: '',
    created_at: at('07:35:00').toISOString(),
  };
  // The submission alone would keep the period from being offered by its window; the outbox entry
  // then decides whether it still counts.
  rememberSubmitted(9, first);
  await changeOutbox({ put: [{ ...request, status: 'pending' }] });
  expect(offered()).toBeUndefined();
  // The same id with a new status: as all undelivered entries for the period have now failed, the
  // submission no longer counts and period 1 is offered again.
  await changeOutbox({ put: [{ ...request, status: 'failed' }] });
  expect(offered()).toBe(1);
  // Made anew, nothing is left of the refused one.
  rememberSubmitted(9, first);
  // `rememberSubmitted` does not wait for its removal of refused entries, so another change is
  // awaited before the outbox is read.
  await changeOutbox({});
  expect(outboxOf(9)).toEqual([]);
});

test('asks again for a check-in that this device has lost', () => {
  // The faked clock makes 07:30:00 the stored moment of the check-in; the later times are passed
  // in directly.
  vi.useFakeTimers({ now: at('07:30:00') });
  rememberSubmitted(10, first);
  vi.useRealTimers();
  const offered = (time: string) =>
    periodToOffer(10, eligible, { offline: false, at: at(time) })?.class_schedule_id;
  // After 20 seconds the server's answer may simply be older than the check-in. After ten minutes,
  // past the 60-second limit and with nothing in the outbox, the period is asked for again.
  expect(offered('07:30:20')).toBeUndefined();
  expect(offered('07:40:00')).toBe(1);
});
