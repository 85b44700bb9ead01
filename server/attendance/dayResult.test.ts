import { expect, test } from 'vitest';
import { dayStatus } from './dayResult.ts';
import type { MarkStatus } from './sectionAttendance.ts';

const marks: Record<string, MarkStatus | null> = {
  P: 'present',
  A: 'absent',
  L: 'late',
  C: 'cutting_class',
  '-': null,
};
const periods = (letters: string, hour: string) =>
  [...letters].map((letter) => ({ time_start: `${hour}:00`, status: marks[letter] ?? null }));

test.each([
  // Session absences: 1 of 1, 2 of 2, 2 of 3, 3 of 4, 4 of 5, 5 of 6.
  ['A', 'PPP', 'half_day_absent_morning'],
  ['AP', 'PPP', 'present'],
  ['AL', 'PPP', 'half_day_absent_morning'],
  ['PPP', 'ACP', 'half_day_absent_afternoon'],
  ['PPP', 'APP', 'present'],
  ['ALPC', 'PPP', 'half_day_absent_morning'],
  ['ALPP', 'PPP', 'late'],
  ['AAAAP', 'PP', 'half_day_absent_morning'],
  ['AAAAAP', 'PP', 'half_day_absent_morning'],
  ['AAAAA', 'AAA', 'absent'],
  // What an absent session leaves over: three periods make a day, and never more than one.
  ['AAAPP', 'PPP', 'absent'],
  ['AAPPP', 'LPP', 'absent'],
  ['AAPPP', 'PPP', 'present'],
  ['AAA', 'CLAPP', 'absent'],
  ['AAA', 'CLPPP', 'half_day_absent_morning'],
  // On a day with one session the other isn't absent.
  ['AAA', '', 'half_day_absent_morning'],
  ['', 'AAA', 'half_day_absent_afternoon'],
  // Late and cutting show when they were recorded.
  ['LPPPP', 'PPC', 'cutting_class'],
  ['LPPPP', 'PPP', 'late'],
  // A period without a mark is no absence.
  ['A-', '---', 'present'],
  ['A----', 'PPP', 'present'],
  ['AAAA-', 'PPP', 'half_day_absent_morning'],
  ['AP--', '---', 'present'],
  ['L---', '---', 'late'],
])('morning %s, afternoon %s: %s', (morning, afternoon, status) => {
  expect(dayStatus([...periods(morning, '08'), ...periods(afternoon, '12')])).toBe(status);
});
