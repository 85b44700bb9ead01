/*
 * Checks how the end date, the exit type and the times away decide a learner's note, whether they
 * have left the school and whether an item came after their time. The clock stands at October 6,
 * 2026, 09:00 in Manila, so the dates in the tables fall before, on or after today.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';
import { setClock } from '@/app/dates/clock';
import { exitNote, hadLeftBefore, hasLeftSchool } from './exits';

let resetClock: () => void;
beforeEach(() => {
  resetClock = setClock(() => new Date('2026-10-06T09:00:00+08:00'));
});
afterEach(() => resetClock());

test.each([
  ['transferred_out', '2026-10-01', 'Transferred out · Oct 1, 2026', true],
  ['dropped_out', '2026-10-06', 'Dropped out · Oct 6, 2026', true],
  ['moved_section', '2026-10-01', 'Moved to another section · Oct 1, 2026', false],
  ['moved_section', '2026-10-06', '', false],
  [null, '2026-10-01', 'Left · Oct 1, 2026', true],
  [null, null, '', false],
])('%s on %s', (exit_type, attendance_end_date, note, isGone) => {
  const learner = { exit_type, attendance_end_date };
  expect([exitNote(learner), hasLeftSchool(learner)]).toEqual([note, isGone]);
});

test.each([
  ['2026-10-01', '2026-10-02', true],
  ['2026-10-01', '2026-10-01', false],
  ['2026-10-01', null, false],
  [null, '2026-10-02', false],
  // A planned move.
  ['2026-10-09', '2026-10-12', false],
])('whether who left on %s had done so before %s', (attendance_end_date, date_given, expected) => {
  expect(hadLeftBefore({ exit_type: 'moved_section', attendance_end_date }, { date_given })).toBe(expected);
});

// Without an end date, the time away decides alone, and both its ends are exclusive: September 18
// and October 5 themselves give false.
test.each([
  ['2026-09-18', false],
  ['2026-09-21', true],
  ['2026-10-05', false],
])('whether who was away in between had left before %s', (date_given, expected) => {
  const times_away = [{ last: '2026-09-18', back: '2026-10-05' }];
  expect(hadLeftBefore({ times_away }, { date_given })).toBe(expected);
});

test.each([0, 1])(
  'who has come back since a former term is no dropout (in another class: %i)',
  (is_elsewhere) => {
    const learner = {
      exit_type: 'dropped_out',
      attendance_end_date: '2026-09-18',
      times_away: [{ last: '2026-09-18', back: '2026-10-05', is_elsewhere }],
    };
    expect(exitNote(learner)).toBe('Away after Sep 18, 2026, back on Oct 5, 2026');
    expect(hasLeftSchool(learner)).toBe(false);
    // October 5 is the day of return, so the time away doesn't cover it. The end date decides
    // then, and it is set aside for a return to this class but not for one to another.
    expect(hadLeftBefore(learner, { date_given: '2026-10-05' })).toBe(is_elsewhere === 1);
  },
);
