/*
 * Checks the sentence that names the class days whose attendance is incomplete or still ahead,
 * with the clock held at October 6 in Manila.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';
import { setClock } from '@/app/dates/clock';
import type { Sf2Learner } from '../api';
import { openDaysText } from './openDays';

let restoreClock = () => {};
beforeEach(() => {
  restoreClock = setClock(() => new Date('2026-10-06T09:05:00+08:00'));
});
afterEach(() => restoreClock());

const date = (number: number, is_class_day = true) => ({
  date: `2026-10-0${number}`,
  day: '',
  number,
  is_class_day,
});
/**
 * Today has a result here, so it counts as complete unless a case replaces `days`.
 */
const present = { '2026-10-01': 'present', '2026-10-05': 'present', '2026-10-06': 'present' } as const;
const learner = (row: Partial<Sf2Learner>): Sf2Learner => ({ id: 1, name: '', days: present, ...row });

// In the third case the 6th is not listed as incomplete; it is named because today has no result.
test.each([
  ['', [1, 5], {}],
  ['Attendance is not complete on October 5.', [1, 5], { incomplete_days: ['2026-10-05'] }],
  [
    'Attendance is not complete on October 1, 5 and 6.',
    [1, 5, 6],
    { days: {}, incomplete_days: ['2026-10-01', '2026-10-05'] },
  ],
  ['October 7 is still to come.', [6, 7], {}],
  ['October 7 and the class days after it are still to come.', [6, 7, 8], {}],
  ['', [6, 7], { excluded_dates: ['2026-10-07'] }],
])('"%s" for the class days %j of a learner with %j', (text, days, row) => {
  // The 9th is ahead but has no classes, so no sentence may count it.
  const dates = [...days.map((number) => date(number)), date(9, false)];
  expect(openDaysText({ month: '2026-10', dates, students: [learner(row)] })).toBe(text);
});
