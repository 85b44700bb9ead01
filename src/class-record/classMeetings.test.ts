/*
 * Pins down how terms, months, calendar events and the current minute decide which days an
 * attendance item covers and how many class meetings it counts. The clock is replaced before each
 * test and put back afterwards, so no result depends on the day of the run. The fixtures mix plain
 * dates with dates that carry a time, and flags given as numbers with flags given as booleans,
 * since the code accepts them all.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';
import { setClock } from '@/app/dates/clock';
import {
  attendanceCoverage,
  countClassMeetings,
  defaultCoverageMonth,
  suggestExamDate,
} from './classMeetings';

const manila = (time: string) => () => new Date(`${time}:00+08:00`);
let restoreClock = () => {};
/**
 * A test may set the time again after beforeEach has done so. The earlier setting is undone first,
 * so that afterEach has just one left to undo.
 */
const setTime = (time: string) => {
  restoreClock();
  restoreClock = setClock(manila(time));
};

// 2026-08-03 is a Monday.
beforeEach(() => setTime('2026-08-31T18:00'));
afterEach(() => restoreClock());

const exam = { event_date: '2026-09-10T00:00:00Z', title: '1st TERM Exam', is_class_day: 1 };
const terms = [
  { term: 1, start_date: '2026-06-15T00:00:00Z', end_date: '2026-09-11T00:00:00Z', events: [exam] },
  { term: 2, start_date: '2026-09-14', end_date: '2026-12-18' },
  { term: 3 },
];

test.each([
  ['a month inside the term', 'monthly', '2026-08', { start: '2026-08-01', end: '2026-08-31' }],
  ['a month that the term begins in', 'monthly', '2026-06', { start: '2026-06-15', end: '2026-06-30' }],
  ['a month that the term ends in', 'monthly', '2026-09', { start: '2026-09-01', end: '2026-09-11' }],
  ['a month outside the term', 'monthly', '2026-10', null],
  ['no month', 'monthly', '', null],
  ['the whole term', 'term', '', { start: '2026-06-15', end: '2026-09-11' }],
] as const)('coverage of %s', (_case, mode, month, coverage) => {
  expect(attendanceCoverage({ terms }, 1, mode, month)).toEqual(coverage);
});

// On 31 August term 1 is running and gives the current month, term 2 lies ahead and gives the
// month of its start, and term 3 has no dates and gives an empty text.
test('a new attendance item starts this month, or with a term that is not running', () => {
  expect([1, 2, 3].map((term) => defaultCoverageMonth({ terms }, term))).toEqual(['2026-08', '2026-09', '']);
});

test('the calendar suggests the date of an examination', () => {
  expect(suggestExamDate({ terms }, 1, 'term_exam')).toBe('2026-09-10');
  expect(suggestExamDate({ terms }, 1, 'summative_test_1')).toBe('');
  expect(suggestExamDate(null, 1, 'term_exam')).toBe('');
});

const august = { start: '2026-08-01', end: '2026-08-31' };
/**
 * The seconds are cut off before comparing, so this period starts at '07:30'.
 */
const morning = { id: 1, day: 'Monday', time_start: '07:30:00' };
const afternoon = { id: 2, day: 'Monday', time_start: '12:00' };
const saturday = { id: 3, day: 'Saturday', time_start: '08:00' };
const event = { event_date: '2026-08-10', title: 'Event', is_class_day: false };
const noClass = { ...event, class_session: 'none' };
const fullDay = { ...event, is_class_day: 1, class_session: 'full_day' };
const halfDay = { ...event, is_class_day: true, class_session: 'morning' };

// August 2026 has five Mondays: 3, 10, 17, 24 and 31. The last one counts because the clock stands
// at 18:00 that day. An event on the 10th without classes leaves four, and one that lasts until
// the 17th leaves three.
test.each([
  ['every Monday without events', morning, [], 5],
  ['no Saturday without events', saturday, [], 0],
  ['a day without classes', morning, [noClass], 4],
  ['its first day, dated with a time', morning, [{ ...noClass, event_date: '2026-08-10T00:00:00.000Z' }], 4],
  ['an event over two Mondays', morning, [{ ...noClass, end_date: '2026-08-17T00:00:00.000Z' }], 3],
  ['a declared Saturday', saturday, [{ ...fullDay, event_date: '2026-08-15' }], 1],
  ['a half-day, for a morning period', morning, [halfDay], 5],
  ['a half-day, for a period from noon', afternoon, [halfDay], 4],
  ["another section's event", morning, [{ ...noClass, section_ids: [8] }], 5],
  ["another term's event", morning, [{ ...noClass, term: 2 }], 5],
  ['a later event of the section', morning, [noClass, { ...fullDay, section_ids: [7] }], 5],
  ['an earlier event of the section', morning, [{ ...fullDay, section_ids: [7] }, noClass], 4],
])('meetings in August: %s', (_case, period, events, count) => {
  expect(countClassMeetings({ events }, 1, august, period, 7)).toBe(count);
});

// On 10 August at 07:29 only the meeting of the 3rd counts; at 07:30 the start time equals the
// clock and the second is added.
test('a meeting counts once it has begun, by the time in the Philippines', () => {
  const countAt = (time: string) => {
    setTime(time);
    return countClassMeetings({ events: [] }, 1, august, morning, 7);
  };
  expect([countAt('2026-08-10T07:29'), countAt('2026-08-10T07:30')]).toEqual([1, 2]);
});
