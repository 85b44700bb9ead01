/*
 * Checks the text for a clock that lags behind the newest record, and the wait that ends once the
 * clock has caught up. Pairs of times go straight to `wrongClockText`; `rightClock` runs over a
 * real database file in a temporary folder, with fake timers moving its clock.
 */
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, it, vi } from 'vitest';
import { schemas } from './app.ts';
import { openDatabase } from './core/database.ts';
import { rightClock, wrongClockText } from './rightClock.ts';

// Both times are read as Manila's. On one day the clock may lag by up to an hour: 16:30 against
// 17:02 passes, 07:31 doesn't.
it.each([
  ['2026-10-05T23:50', '2026-10-06T00:10', 'shows Oct 5, 2026, but the newest record is of Oct 6, 2026.'],
  ['2025-12-31T07:31', '2026-01-01T07:10', 'shows Dec 31, 2025, but the newest record is of Jan 1, 2026.'],
  // It is the next morning.
  [
    '2026-10-05T07:31',
    '2026-10-05T17:02',
    'shows Oct 5, 2026, but the newest record is of 5:02 PM that day.',
  ],
  ['2026-10-06T16:30', '2026-10-06T17:02', null],
  ['2026-10-07T07:31', '2026-10-06T17:02', null],
  ['2026-10-05T07:31', null, null],
])('at %s, with a newest record of %s, it says %s', (now, newest, text) => {
  const at = (time: string) => new Date(`${time}:00+08:00`);
  const said = wrongClockText(at(now), newest ? at(newest) : null);
  if (text) expect(said).toContain(text);
  else expect(said).toBeNull();
});

it('waits for the clock to reach the newest event', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'right-clock-'));
  const path = join(folder, 'school.sqlite');
  const db = openDatabase(path, schemas);
  // The clock was ahead at first. The second event is of October 6 in Manila, where it is half past seven.
  for (const at of ['2027-10-06T01:00:00.000Z', '2026-10-05T23:30:00.000Z'])
    db.run("INSERT INTO audit_events (action, recorded_at, created_at) VALUES ('sign_in', :at, :at)", { at });
  db.close();
  const said: string[] = [];
  let isRight = false;
  // This is 7:31 on October 5 in Manila, a day before the newest event.
  vi.useFakeTimers({ now: new Date('2026-10-04T23:31:00Z') });
  try {
    const opened = rightClock(path, (text) => said.push(text)).then(() => {
      isRight = true;
    });
    await vi.advanceTimersByTimeAsync(5_000);
    // The clock is read again each second, but the same text is told once.
    expect([said.length, isRight]).toEqual([1, false]);
    // Setting the time fires no timer, so the next second's turn has to notice it.
    vi.setSystemTime(new Date('2026-10-05T23:32:00Z'));
    await vi.advanceTimersByTimeAsync(1_000);
    await opened;
    expect(said).toHaveLength(1);
  } finally {
    vi.useRealTimers();
  }
  rmSync(folder, { recursive: true });
});
