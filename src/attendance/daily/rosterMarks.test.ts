/*
 * Checks how presses, marks for many, amendments and day patterns become records, and how records
 * and rows read anew are merged into the learners on screen. The functions run without a page or a
 * server. The clock is the one shared state: it is set before each test and put back after it,
 * because a first mark takes its time from it.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';
import { setClock } from '@/app/dates/clock';
import type { MarkRecord } from '../api';
import type { RosterLearner } from '../dailyRoster';
import type { DayPattern } from '../marks';
import {
  amendedMark,
  asPartOf,
  markRecord,
  marksFor,
  patternMarks,
  sortForMark,
  toggledMark,
  withMarks,
  withSameRows,
} from './rosterMarks';

/**
 * The fixed clock, 07:35, lies inside the first window and before the second, so the two marks
 * reach different default times: 07:35 itself, and 07:41 as the start of the window.
 */
const windows = { present: { min: '07:30', max: '07:40' }, late: { min: '07:41', max: '07:49' } };
/**
 * Remarks are null here, not missing. `markRecord` sends remarks only when the row has them, so
 * the expected records include the field.
 */
const learner = (id: number, row: Partial<RosterLearner> = {}): RosterLearner => ({
  id,
  name: `Learner ${id}`,
  status: null,
  time_in: null,
  remarks: null,
  ...row,
});

let restore = () => {};
beforeEach(() => {
  restore = setClock(() => new Date('2026-10-06T07:35:00+08:00'));
});
afterEach(() => restore());

test.each([
  ['a first mark takes the time', {}, 'present', { status: 'present', time_in: '07:35', remarks: null }],
  ['outside the window, its start', {}, 'late', { status: 'late', time_in: '07:41', remarks: null }],
  [
    'another mark drops time and remarks',
    { status: 'late', time_in: '07:45', remarks: 'Rain' },
    'absent',
    { status: 'absent', time_in: null, remarks: null },
  ],
  [
    'the same mark again clears the row',
    { status: 'absent', remarks: 'Illness' },
    'absent',
    { status: null, time_in: null, remarks: null },
  ],
] as const)('a press on a mark: %s', (_case, row, mark, record) => {
  expect(toggledMark(learner(1, row), mark, windows)).toEqual({ student_id: 1, ...record });
});

test('one mark for many tells apart who has none, another and the same, and leaves out whom one may not mark', () => {
  const late = learner(1, { status: 'late' });
  const [unmarked, absent] = [learner(2), learner(3, { status: 'absent', remarks: 'Illness' })];
  const outside = learner(4, { in_attendance_scope: false });
  const checkedIn = learner(5, { status: 'present', locked: true });
  // Learner 4 is out of scope and learner 5 is locked, so neither may appear in any of the three
  // groups.
  const sorted = sortForMark([late, unmarked, absent, outside, checkedIn], 'absent');
  expect(sorted).toEqual({ unmarked: [unmarked], others: [late], same: [absent] });
  const marked = withMarks([late, unmarked], marksFor(sorted.unmarked, 'absent', windows));
  expect(marked).toEqual([late, expect.objectContaining({ id: 2, status: 'absent' })]);
  // `toBe` asks for the same object, not an equal one: a row without a record must not be drawn
  // again.
  expect(marked[0]).toBe(late);
});

test('who may not read a reason sends none, so that it is not erased', () => {
  // The key is taken out altogether. With null in its place the record would carry `remarks:
  // null`, which erases the kept reason.
  const { remarks: _, ...row } = learner(1, { status: 'late', time_in: '07:41' });
  expect(markRecord(row, { time_in: '07:45' })).toEqual({ student_id: 1, status: 'late', time_in: '07:45' });
});

// With nothing waiting, or with an amendment of another mark, the reason goes alone. An amendment
// of the same mark lends its time. A full mark makes the result a full mark too, one millisecond
// newer: .000Z becomes .001Z.
test.each<[string, Partial<MarkRecord> | undefined, object]>([
  ['nothing: a colleague may have corrected the time', undefined, { remarks: 'Rain', amends: true }],
  [
    'a time that was corrected here',
    { time_in: '07:46', amends: true },
    { time_in: '07:46', remarks: 'Rain', amends: true },
  ],
  [
    'no reason of another mark',
    { status: 'absent', remarks: 'Ill', amends: true },
    { remarks: 'Rain', amends: true },
  ],
  [
    'the mark itself',
    { time_in: '07:45', remarks: null },
    { time_in: '07:45', remarks: 'Rain', recorded_at: '2026-10-05T23:45:00.001Z' },
  ],
])('a reason takes along what still waits on the device: %s', (_case, waiting, sent) => {
  const former = {
    student_id: 1,
    status: 'late',
    recorded_at: '2026-10-05T23:45:00.000Z',
    ...waiting,
  } as const;
  const reason = amendedMark(learner(1, { status: 'late', time_in: '07:41' }), { remarks: 'Rain' });
  expect(asPartOf(waiting && former, reason)).toEqual({ student_id: 1, status: 'late', ...sent });
});

test('a roster read anew draws only the learners who have changed', () => {
  const shown = [learner(1), learner(2)];
  // Both lists are built separately, so learner 1 is recognised by content. Learner 2 differs in
  // status, and learner 3 has no earlier row.
  const read = withSameRows(shown, [learner(1), learner(2, { status: 'late' }), learner(3)]);
  expect(read.map((row, at) => row === shown[at])).toEqual([true, false, false]);
  expect(read.map(({ status }) => status)).toEqual([null, 'late', null]);
});

// A start at 12:00 already counts as afternoon, which is why the morning pattern gives absent
// there. 13:00:00 shows that seconds are cut off before the comparison.
test.each<[DayPattern, string, string]>([
  ['morning', '11:00', 'present'],
  ['morning', '12:00', 'absent'],
  ['afternoon', '11:00', 'absent'],
  ['afternoon', '13:00:00', 'present'],
  ['day', '13:00', 'present'],
  ['absent', '07:30', 'absent'],
])('the pattern %s makes a period at %s %s', (pattern, time_start, status) => {
  expect(patternMarks(pattern, [1], { time_start })).toEqual([
    expect.objectContaining({ student_id: 1, status }),
  ]);
});
