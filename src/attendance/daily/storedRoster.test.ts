/*
 * Checks what a roster kept on the device may claim without the server, and which of several
 * rosters counts as the class of the moment. The fixtures put the kept marks in the first period
 * of term 2, so a mark that shows up under another period or term means that they have leaked.
 * Times are plain HH:MM strings, which compare as text in the order of the clock.
 */
import { expect, test } from 'vitest';
import type { DailyRoster } from '../dailyRoster';
import { rosterNow, storedRosterFor } from './storedRoster';

const first = { class_schedule_id: 1, time_start: '07:30', time_end: '08:15', term: 2 };
const second = { class_schedule_id: 2, time_start: '09:00', time_end: '09:45', term: 2 };
const stored: DailyRoster = {
  students: [{ id: 1, name: 'Ana', status: 'late', time_in: '07:45' }],
  schedules: [
    first,
    second,
    { ...second, class_schedule_id: 3, time_start: '13:00', time_end: '13:45', closed: true },
  ],
  selected_schedule: first,
  can_edit: true,
};
const asked = { date: '2026-10-06', term: 2, period: '' };
const now = { date: '2026-10-06', time: '09:05' };

// Each row changes the question, the kept roster or the hour, and expects the first learner's
// status, the period shown and whether it can be marked. With no period asked for, 08:00 finds the
// first class and its "late", while 09:05 finds the second, which has no marks here.
test.each([
  ['the period it was kept for', { period: 'class:1' }, {}, now.time, ['late', 1, true]],
  ['the hour it was kept in', {}, {}, '08:00', ['late', 1, true]],
  ['the hour of the next class', {}, {}, now.time, [null, 2, true]],
  [
    'a teacher of the first class only',
    {},
    { schedules: [{ ...first, can_record: true }, second] },
    now.time,
    ['late', 1, true],
  ],
  ['another period', { period: 'class:2' }, {}, now.time, [null, 2, true]],
  ['a period still to come', { period: 'class:2' }, {}, '08:54', [null, 2, false]],
  ['a period that the calendar closes', { period: 'class:3' }, {}, '14:00', [null, 3, false]],
  ['another term', { term: 1 }, {}, now.time, [null, undefined, false]],
  [
    'the term of the page one came from',
    { term: 1, period: 'class:2' },
    { date: now.date },
    now.time,
    [null, 2, true],
  ],
  ['someone who only looks on', {}, { can_edit: false }, '08:00', ['late', 1, false]],
  [
    'a period that has opened since',
    {},
    { can_edit: false, recording_opens_at: '2026-10-06 07:25:00' },
    '08:00',
    ['late', 1, true],
  ],
  [
    'a day that was still to come',
    {},
    { can_edit: false, recording_opens_at: '2026-10-06 07:25', future_date: true },
    '08:00',
    ['late', 1, true],
  ],
  [
    'a beadle in another period',
    { period: 'class:2' },
    { geofence: { required: true } },
    now.time,
    [null, 2, false],
  ],
])('a kept roster and %s', (_case, question, kept, time, expected) => {
  const roster = storedRosterFor({ ...stored, ...kept }, { ...asked, ...question }, { ...now, time });
  const { students, selected_schedule, can_edit, future_date } = roster;
  expect(future_date).toBe(false);
  expect([students[0]?.status, selected_schedule?.class_schedule_id, can_edit]).toEqual(expected);
});

// Both times are UTC in one ISO form, so comparing them as text compares the moments. A missing
// `read_at` becomes an empty string, which sorts before any time.
test('"Present all" covers no mark of a period that the device has never read', () => {
  const read = { ...stored, read_at: '2026-10-06T00:20:00.000Z' };
  const markedAt = '2026-10-05T23:35:00.000Z';
  const readAt = (period: string) => storedRosterFor(read, { ...asked, period }, now).read_at ?? '';
  expect(readAt('class:1') > markedAt).toBe(true);
  expect(readAt('class:2') < markedAt).toBe(true);
});

test('the class that one teaches now goes before the advisory one, and until its end before the next one', () => {
  const teacher_id = 4;
  const advisory = {
    name: 'advisory',
    schedules: [first, second].map((entry) => ({ ...entry, can_record: true })),
  };
  const taught = { name: 'taught', schedules: [first, { ...second, can_record: true, teacher_id }] };
  const next = {
    name: 'next',
    schedules: [{ ...second, time_start: '09:45', time_end: '10:30', teacher_id }],
  };
  // At 07:30 no roster has a period of teacher 4, so `can_record` decides for the advisory class.
  // At 09:05 both are on and the taught one wins. An end is exclusive: at 09:45 the taught class
  // is over and the next one takes its place, though it stands earlier in the list.
  const visited = { name: 'visited', schedules: [first, second] };
  const nameAt = (time: string) => rosterNow([visited, advisory, next, taught], time, teacher_id)?.name;
  expect(['07:30', '09:05', '09:42', '09:45', '12:00'].map(nameAt)).toEqual([
    'advisory',
    'taught',
    'taught',
    'next',
    undefined,
  ]);
});
