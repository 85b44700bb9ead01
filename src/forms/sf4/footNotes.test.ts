/*
 * Checks when the notes under the form appear and what they say, by changing single fields of the
 * shared test report. The first test covers the date up to which the figures go, the second the
 * sections and days without attendance.
 */
import { expect, test } from 'vitest';
import type { Sf4Report } from './api';
import { footNotes } from './footNotes';
import { testSf4Report } from './testReport';

// The dates count as in Manila: 18:00 UTC on March 31 is already 2:00 on April 1 there, past both
// the month and the school year.
test.each<[string, Partial<Sf4Report>, string[]]>([
  ['is running', { generated_at: '2026-10-31T23:30:00+08:00' }, ['Figures up to October 31, 2026.']],
  ['is over', { generated_at: '2026-11-01T00:30:00+08:00' }, []],
  [
    'ended with the school year',
    { month: '2027-03', generated_at: '2027-03-31T18:00:00Z', school_year: { end_date: '2027-03-31' } },
    [],
  ],
])('the paper of a month that %s', (_, report, notes) => {
  expect(footNotes({ ...testSf4Report, ...report })).toEqual(notes);
});

test('a section without any attendance is named once, the others with the days that their averages leave out', () => {
  // The report lists Grade 8 first, so these are its Rizal and its Mabini & Luna. The first still
  // has learners but no average, which puts it in the first note and keeps its 21 days out of the
  // second.
  const [none, some, ...others] = testSf4Report.rows;
  const rows = [{ ...none, days_left_out: 21, attendance: {} }, { ...some, days_left_out: 3 }, ...others];
  expect(footNotes({ ...testSf4Report, rows: rows as Sf4Report['rows'] })).toEqual([
    'Without attendance in this month, and counted with a daily average of 0: Grade 8 Rizal.',
    'Class days without attendance, which the averages leave out: Grade 8 Mabini & Luna (3).',
  ]);
  // The same number in every section is said once instead of section by section.
  const shared = testSf4Report.rows.map((row) => ({ ...row, days_left_out: 1 }));
  expect(footNotes({ ...testSf4Report, rows: shared })).toEqual([
    'Class days without attendance, which the averages leave out: 1 in each section.',
  ]);
});
