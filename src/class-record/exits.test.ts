import { afterEach, beforeEach, expect, test } from 'vitest';
import { setClock } from '@/app/dates/clock';
import { exitNote, hasLeftSchool } from './exits';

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
