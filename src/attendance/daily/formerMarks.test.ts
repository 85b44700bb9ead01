/*
 * Checks what comes back when marks are pressed one after another, with the memory, the toggle and
 * the record update working together as real code. Only the clock is set, so that a newly made
 * time can be told from a remembered one.
 */
import { afterEach, expect, test } from 'vitest';
import { setClock } from '@/app/dates/clock';
import type { RosterLearner } from '../dailyRoster';
import type { AttendanceMark } from '../marks';
import { keepFormerMarks } from './formerMarks';
import { toggledMark, withRecord } from './rosterMarks';

/**
 * 7:48 lies within the late window, so a new late mark gets 07:48 and can't be mistaken for the
 * remembered 07:42.
 */
const windows = { present: { min: '07:30', max: '07:40' }, late: { min: '07:41', max: '07:49' } };
const reason = 'Dengue, in hospital until Friday';
const ana: RosterLearner = { id: 1, name: 'Ana', status: null };
const ill: RosterLearner = { ...ana, status: 'absent', time_in: null, remarks: reason };
const late: RosterLearner = { ...ana, status: 'late', time_in: '07:42', remarks: 'Rain' };

let restore = () => {};
// The clock is shared by the whole module; without this, the set time would reach into the next
// test.
afterEach(() => restore());

/** The row after presses at 7:48, the first of them on what was read. */
function pressed(read: RosterLearner, shown: RosterLearner, marks: readonly AttendanceMark[]) {
  restore = setClock(() => new Date('2026-10-06T07:48:00+08:00'));
  const formerMarks = keepFormerMarks();
  const press = (row: RosterLearner, mark: AttendanceMark) =>
    withRecord(row, toggledMark(row, mark, windows, formerMarks('1', row, read)));
  // Each press works on the row that the last one left. Late, absent, late: the absence empties
  // the remembered times but not the reasons, hence 07:48 with "Rain".
  const { status, time_in, remarks } = marks.reduce(press, shown);
  return [status, time_in, remarks];
}

test.each<[string, RosterLearner, AttendanceMark[], unknown[]]>([
  ['a reason comes back after a slip', ill, ['present', 'absent'], ['absent', null, reason]],
  ['and after several', ill, ['late', 'present', 'absent'], ['absent', null, reason]],
  ['and when the mark was taken off', ill, ['absent', 'absent'], ['absent', null, reason]],
  ['another mark doesn’t get it', ill, ['present', 'cutting_class'], ['cutting_class', null, null]],
  ['who was there all the time has the former one', late, ['present', 'late'], ['late', '07:42', 'Rain']],
  ['who comes after all comes now', late, ['absent', 'late'], ['late', '07:48', 'Rain']],
  ['also by way of another mark', late, ['absent', 'present', 'late'], ['late', '07:48', 'Rain']],
  ['and after none', late, ['late', 'late'], ['late', '07:48', 'Rain']],
])('%s', (_case, row, marks, expected) => {
  expect(pressed(row, row, marks)).toEqual(expected);
});

test('a slip that was made before the page was opened can be taken back as well', () => {
  // The row that was read and the one shown differ here; the reason is found only because the
  // memory starts from the former.
  const slip = { ...ill, status: 'present', remarks: null } as const;
  expect(pressed(ill, slip, ['absent'])).toEqual(['absent', null, reason]);
});
