/*
 * Pins down how a learner's day gets its status and how absences add up. The clock is fixed before
 * each test and put back afterwards, since the status depends on which day is today. The fixtures
 * overlap on purpose: several dates satisfy more than one condition, so the table checks the order
 * of the conditions as well as their results.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';
import { setClock } from '@/app/dates/clock';
import type { Sf2Date } from '../api';
import { calendarStatusLabel, calendarStatusLetter, type Sf2DayStatus } from '../dayStatusTexts';
import { dayAbsenceTotal, learnerCalendarDayStatus, monthTotals } from './dayStatus';

let restoreClock = () => {};
beforeEach(() => {
  // Already the 6th in Manila, still the 5th in UTC.
  restoreClock = setClock(() => new Date('2026-10-05T17:00:00Z'));
});
afterEach(() => restoreClock());

/**
 * The 2nd has a result but is incomplete, the 5th is both incomplete and excluded, and the 7th is
 * excluded but still ahead. They must come out as incomplete, excluded and upcoming.
 */
const learner = {
  days: { '2026-10-01': 'late' as const, '2026-10-02': 'absent' as const },
  incomplete_days: ['2026-10-02', '2026-10-05'],
  excluded_dates: ['2026-10-05', '2026-10-07'],
};
const day = (date: string, is_class_day = true): { date: string; report: Sf2Date } => ({
  date,
  report: { date, day: '', number: 0, is_class_day },
});

// A cell without a report entry is settled by its weekday alone, so the 2nd is outside the term
// here although the learner has a mark on it.
test.each([
  ['a Saturday, which the report does not list', { date: '2026-10-03', report: null }, 'weekend'],
  ['a weekday of another term', { date: '2026-10-02', report: null }, 'outside_term'],
  ['a day without classes, even ahead', day('2026-10-09', false), 'holiday'],
  ['a later day, even outside the enrolment', day('2026-10-07'), 'upcoming'],
  ['a day before the enrolment', day('2026-10-05'), 'excluded'],
  ['a day with missing marks', day('2026-10-02'), 'incomplete'],
  ['a day with a result', day('2026-10-01'), 'late'],
  ['today without a result', day('2026-10-06'), 'present'],
])('%s', (_, cell, status) => {
  expect(learnerCalendarDayStatus(learner, cell)).toBe(status);
});

test('half-days count half, and late learners were present', () => {
  const days = (status: Sf2DayStatus) => ({ days: { '2026-10-01': status } });
  const learners = [days('absent'), days('half_day_absent_morning'), days('cutting_class'), {}];
  // 1 for the absence and 0.5 for the morning; cutting class and a learner without days add
  // nothing.
  expect(dayAbsenceTotal(learners, '2026-10-01')).toBe(1.5);
  // Present is 10 + 2 late + 3.
  expect(monthTotals([{ absent: 1.5, present: 10, late: 2 }, { present: 3 }])).toEqual({
    absent: 1.5,
    present: 15,
  });
});

test('a status that this client does not know is shown by its own text', () => {
  const unknown = 'excused' as Sf2DayStatus;
  expect([calendarStatusLabel(unknown), calendarStatusLetter(unknown)]).toEqual(['excused', '']);
});
