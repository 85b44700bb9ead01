import { afterEach, beforeEach, expect, test } from 'vitest';
import { setClock } from '@/app/dates/clock';
import type { RosterLearner } from '../dailyRoster';
import type { DayPattern } from '../marks';
import { bulkMarks, patternMarks, toggledMark, withMarks } from './rosterMarks';

const windows = { present: { min: '07:30', max: '07:40' }, late: { min: '07:41', max: '07:49' } };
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
    'a reason typed before the first mark stays',
    { remarks: 'Illness' },
    'absent',
    { status: 'absent', time_in: null, remarks: 'Illness' },
  ],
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

test('marks all who lack the mark, and takes it back when all have it', () => {
  const outside = learner(3, { in_attendance_scope: false });
  const roster = [learner(1, { status: 'absent', remarks: 'Illness' }), learner(2), outside];
  const first = bulkMarks(roster, 'absent', windows);
  expect(first.records).toEqual([{ student_id: 2, status: 'absent', time_in: null, remarks: null }]);
  const { students } = withMarks({ students: roster, schedules: [] }, first.records);
  expect(students).toEqual([roster[0], expect.objectContaining({ status: 'absent' }), outside]);

  const second = bulkMarks(students, 'absent', windows);
  expect(second.message).toBe('Absent removed; autosave pending.');
  expect(second.records.map(({ status, remarks }) => [status, remarks])).toEqual([
    [null, null],
    [null, null],
  ]);
});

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
