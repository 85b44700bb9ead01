/*
 * Drives the school's time through replies, sleep, changed clocks and reopened pages, without
 * waiting for any of it. The tests move shared minute counters, from which the mocked Date.now and
 * performance.now are worked out at each call. What passes from one page to the next goes through
 * the stored map, so a page has to be closed before the counters jump if the next one is to find
 * its latest time. The last test pins stampAfter under a clock that it sets itself.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';

/** A phone, with both of its clocks in the test's hand, in minutes: the real time, and what it shows. */
const minute = 60_000;
const start = Date.parse('2026-10-06T01:00:00Z');
const stored = new Map<string, string>();
/**
 * True minutes since the start; the next two are how far the device's clock runs ahead, and how
 * long the steady clock stood still.
 */
let real: number;
let ahead: number;
let asleep: number;

beforeEach(() => {
  stored.clear();
  // The phone starts 50 minutes fast: at 01:00 UTC its own clock shows 01:50.
  [real, ahead, asleep] = [0, 50, 0];
  vi.spyOn(Date, 'now').mockImplementation(() => start + (real + ahead) * minute);
  vi.spyOn(performance, 'now').mockImplementation(() => (real - asleep) * minute);
  const localStorage = {
    getItem: (key: string) => stored.get(key) ?? null,
    setItem: (key: string, text: string) => void stored.set(key, text),
  };
  vi.stubGlobal('window', { localStorage });
  vi.stubGlobal('document', new EventTarget());
});
afterEach(() => {
  vi.restoreAllMocks();
  vi.unstubAllGlobals();
});

async function openPage() {
  // The module reads its storage on import and then holds what it knows in variables. Without the
  // reset, the next page would go on with the memory of the former.
  vi.resetModules();
  // The former page has ended.
  vi.stubGlobal('document', new EventTarget());
  const { schoolTime, timeRoundTrip, isTimeKnown, aheadAt } = await import('./schoolTime');
  return {
    /** How many minutes what the page takes for the school's time is off. */
    isOff: () => (schoolTime() - start) / minute - real,
    knowsTheDay: isTimeKnown,
    /** By how many minutes a time was ahead that was named so many minutes after the start. */
    wasAheadAt: (named: number) => aheadAt(new Date(start + named * minute).toISOString()) / minute,
    /** A request that takes so many minutes to the server, and back. */
    ask(there = 0, back = 0) {
      // The clocks are read before the trip there, and the server names its time between the two
      // legs, as with a real request.
      const arrive = timeRoundTrip();
      real += there;
      const named = new Date(start + real * minute).toISOString();
      real += back;
      arrive(named);
    },
    // Makes the page write down its time. The event goes to the global document, so it reaches the
    // page that was opened last.
    close: () => document.dispatchEvent(new Event('visibilitychange')),
  };
}

test('a fast phone shows the school’s time from the first reply on, also when its clock is set right', async () => {
  const page = await openPage();
  expect(page.isOff()).toBe(50);
  page.ask();
  expect(page.isOff()).toBeCloseTo(0, 3);
  // Half an hour passes while the clock goes back by 50 minutes: the device counts -20, the steady
  // clock 30, and the larger counts.
  real += 30;
  ahead = 0;
  expect(page.isOff()).toBeCloseTo(0, 3);
});

test('a phone that slept through a lesson wakes at the right time', async () => {
  const page = await openPage();
  page.ask();
  // The steady clock counted 1 minute and the device's 45, so here the device's is the one that is
  // right.
  [real, asleep] = [45, 44];
  expect(page.isOff()).toBeCloseTo(0, 3);
});

test('a slow line makes a time that was known better no worse, and is made good by a quicker reply', async () => {
  const page = await openPage();
  // The time named at 0.3 is taken as 0.2 old, the middle of the trip, but is 0.1 old: the page is
  // 0.1 ahead.
  page.ask(0.3, 0.1);
  expect(page.isOff()).toBeCloseTo(0.1, 3);
  page.ask(0, 0.01);
  expect(page.isOff()).toBeCloseTo(0, 2);
  // The middle of this trip would be 0.1 behind. The known time lies within the trip, so it stays.
  page.ask(0.1, 0.3);
  expect(page.isOff()).toBeCloseTo(0, 2);
});

// The columns are the lead at closing, the minutes closed, the expected error and, if it changed,
// the lead at reopening. In the last row the clock shows a time before the school was last heard,
// so the page goes on from the time it kept, 60 minutes behind.
test.each([
  ['with a clock that stayed as it was', 50, 60, 0],
  ['with a clock that was set right before the page ended', 0, 60, 0],
  ['after its clock was corrected by a second', 50 - 1 / 60, 0, 0],
  ['after its clock was set right meanwhile', 50, 10, 0, 0],
  ['after an empty battery has set its clock back by a year', 50, 60, -60, -525_600],
])('a start without signal %s', async (_what, aheadAtEnd, closedFor, off, aheadAfter = aheadAtEnd) => {
  const former = await openPage();
  former.ask();
  ahead = aheadAtEnd;
  former.close();
  real += closedFor;
  ahead = aheadAfter;
  expect((await openPage()).isOff()).toBeCloseTo(off, 1);
});

test.each([
  ['the same page', false],
  ['the next page', true],
])(
  'a phone that has lost its clock knows no day until that is set right, in %s',
  async (_which, isClosed) => {
    const year = 525_600;
    const former = await openPage();
    former.ask();
    former.close();
    // The next morning.
    real += 1_380;
    ahead = -6 * year;
    const page = await openPage();
    expect(page.knowsTheDay()).toBe(false);
    page.close();
    real += 5;
    ahead = 0;
    // The same page looks at the clock again when asked; the next one finds the loss marked in
    // storage. Both take the device's time once it is no earlier than when the school was heard.
    const later = isClosed ? await openPage() : page;
    expect([later.knowsTheDay(), later.isOff()]).toEqual([true, expect.closeTo(0, 1)]);
  },
);

test.each([false, true])(
  'a phone in another year knows the day from the school, and from its clock when that is set right (reopened: %s)',
  async (isClosed) => {
    ahead = -6 * 525_600;
    const page = await openPage();
    page.ask();
    expect([page.knowsTheDay(), page.isOff()]).toEqual([true, expect.closeTo(0, 3)]);
    page.close();
    // The steady clock counted 10 of 600 minutes, while the device's jumped by six years, far over
    // the longest pause. So the device's clock is taken as set right.
    [real, asleep, ahead] = [600, 590, 0];
    const later = isClosed ? await openPage() : page;
    expect([later.knowsTheDay(), later.isOff()]).toEqual([true, expect.closeTo(0, 3)]);
  },
);

test.each([false, true])(
  'a phone that was a day ahead knows the day once its clock is set right, without signal (reopened: %s)',
  async (isClosed) => {
    ahead = 0;
    const former = await openPage();
    former.ask();
    former.close();
    [real, ahead] = [900, 1_440];
    const page = await openPage();
    expect(page.isOff()).toBeCloseTo(1_440, 1);
    page.close();
    // By hand, it is never quite right.
    [real, ahead] = [905, 2];
    const later = isClosed ? await openPage() : page;
    expect([later.knowsTheDay(), later.isOff()]).toEqual([true, expect.closeTo(2, 1)]);
    later.ask();
    // How long the page was closed is not known.
    expect(later.wasAheadAt(900 + 1_440)).toBeCloseTo(isClosed ? 1_435 : 1_440, 1);
  },
);

test('a change is stamped later than what it replaces', async () => {
  vi.resetModules();
  const { setClock, stampAfter } = await import('./clock');
  const restore = setClock(() => new Date('2026-10-06T01:00:00.500Z'));
  expect(stampAfter()).toBe('2026-10-06T01:00:00.500Z');
  expect(stampAfter('2026-10-06T01:00:00.400Z')).toBe('2026-10-06T01:00:00.500Z');
  expect(stampAfter('2026-10-06T01:00:00.500Z')).toBe('2026-10-06T01:00:00.501Z');
  // 09:30 at +08:00 is 01:30 UTC, later than the set clock, so the stamp follows it by a
  // millisecond.
  expect(stampAfter('2026-10-06T09:30:00+08:00')).toBe('2026-10-06T01:30:00.001Z');
  restore();
});
