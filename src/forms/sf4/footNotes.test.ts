import { expect, test } from 'vitest';
import type { Sf4Report } from './api';
import { footNotes } from './footNotes';
import { testSf4Report } from './testReport';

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
