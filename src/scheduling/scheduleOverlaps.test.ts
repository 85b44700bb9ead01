/*
 * Checks when two classes are in each other's way and whether a class still has a lesson ahead.
 * Most cases start from one Monday class and change a few fields of a second one, so the changed
 * fields alone explain the result.
 */
import { expect, test } from 'vitest';
import type { ScheduleEntry } from './programEntries';
import { findScheduleOverlaps, hasLessonAfter } from './scheduleOverlaps';

const first: ScheduleEntry = {
  id: 1,
  day: 'Monday',
  time_start: '08:00',
  time_end: '09:00',
  teacher: { id: 5 },
  section_id: 3,
  room: 'Room 1',
};
/**
 * Runs half an hour into `first` but names no teacher, section or room, so by itself it shares
 * nothing.
 */
const second: ScheduleEntry = { id: 2, day: 'Monday', time_start: '08:30', time_end: '09:30' };

// Teacher ids match as text, so '5' meets 5, while rooms must be spelled alike. A start at 09:00
// only touches the end at 09:00, which is no overlap. Entries with the same id, even 1 and '1',
// are never paired.
test.each<[string, Partial<ScheduleEntry>, string[], Partial<ScheduleEntry>?]>([
  ['the same teacher', { teacher_id: '5' }, ['teacher']],
  ['everything', { teacher_id: 5, section_id: 3, room: 'Room 1' }, ['teacher', 'class', 'room']],
  ['nothing', { teacher_id: 6, section_id: 4, room: 'Room 2' }, []],
  ['a room written otherwise', { room: 'room 1' }, []],
  ['a teacher on another day', { teacher_id: 5, day: 'Tuesday' }, []],
  ['a teacher in the next period', { teacher_id: 5, time_start: '09:00' }, []],
  ['a teacher from the day after', { teacher_id: 5, effective_start: '2026-09-01' }, []],
  ['a teacher on the last day', { teacher_id: 5, effective_start: '2026-08-31' }, ['teacher']],
  ['a teacher without a meeting', { teacher_id: 5, is_async: true }, []],
  ['a teacher under the same number', { teacher_id: 5, id: '1' }, []],
])('classes that share %s', (_, change, kinds) => {
  // 2026-08-31 is a Monday, so a class that starts that day shares one lesson, and one from
  // 2026-09-01 shares none.
  const until = { ...first, effective_end: '2026-08-31' };
  const found = findScheduleOverlaps([until, { ...second, ...change }]);
  expect(found.flatMap((overlap) => overlap.kinds)).toEqual(kinds);
});

test.each<[string, Partial<ScheduleEntry>, number]>([
  ['two subsections that a teacher has together', {}, 0],
  ['the same section twice', { section_id: 3 }, 1],
  ['two subsections at times that only touch', { time_end: '09:15' }, 1],
  ['two subsections with another subject', { subject_id: 8 }, 1],
  ['two subsections in two rooms', { room: 'Room 2' }, 1],
  ['two subsections, one still without a room', { room: null }, 0],
  ['two sections in one room', { section_name: 'Rosal' }, 0],
  ['two sections, one still without a room', { section_name: 'Rosal', room: null }, 1],
  ['subsections of two grades, one without a room', { grade_level: 12, room: null }, 1],
])('%s', (_, change, overlaps) => {
  // Same teacher, subject, time and room in sections 3 and 4, which makes them one class until a
  // case breaks that. A pair that shares several things still counts as one overlap.
  const together = { ...first, subject_id: 7, section_name: 'Narra (STEM)', grade_level: 11 };
  const other = { ...together, id: 2, section_id: 4, section_name: 'Narra (ABM)', ...change };
  expect(findScheduleOverlaps([together, other])).toHaveLength(overlaps);
});

test.each([
  ['Tuesday', '2026-10-06', 0],
  ['Thursday', '2026-10-08', 1],
])('a Thursday class that ends on the %s on which the next one begins', (_, date, overlaps) => {
  // The two classes have only this date in common. From Tuesday the 6th the next Thursday is the
  // 8th, which is past the shared range; on the 8th itself there is a lesson.
  const former = { ...first, day: 'Thursday', effective_end: date };
  const next = { ...former, id: 2, effective_start: date, effective_end: null };
  expect(findScheduleOverlaps([former, next])).toHaveLength(overlaps);
});

test.each([
  ['2026-08-31', '2026-08-31', '07:59', true],
  ['2026-08-31', '2026-08-31', '08:00', false],
  ['2026-09-06', '2026-08-31', '08:00', false],
  ['2026-09-07', '2026-08-31', '08:00', true],
  ['2026-09-06', '2026-09-01', '07:00', false],
])('a Monday class that ends on %s, looked at on %s at %s', (effective_end, date, time, isAhead) => {
  // A lesson that starts at the given minute no longer counts as ahead. At 08:00 on August 31 the
  // search moves on to September 7, so an end on September 6 gives false and one on September 7
  // gives true.
  expect(hasLessonAfter({ date, time })({ ...first, effective_end })).toBe(isAhead);
});
