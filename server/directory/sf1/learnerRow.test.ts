/*
 * Pins down how free text in the remarks and name cells is read: who left, who came in and when,
 * and how a name falls into parts. The remarks are all read against one school year, so the same
 * words can count or not by their date.
 */
import { expect, it } from 'vitest';
import { readName, readRemarks } from './learnerRow.ts';

const year = { start: '2026-06-01', end: '2026-10-06' };

it.each([
  'T/O Lipa NHS 07/01/2026',
  't.o.',
  'Transferred out to Lipa NHS 06/10/2026',
  'TRANSFERRED TO LIPA NHS',
  'DROPPED OUT',
  'drp 06/20/2026',
  'NLPA',
  'B/A Lipa NHS 2024, DRP 08/20/2026',
])('reads that somebody has left: %s', (remarks) => {
  expect(readRemarks(remarks, year)).toMatchObject({ hasLeft: true });
});

// The date behind the code goes first, so LE takes 06/12/2026 and not the 06/01/2024 before it.
// June 22 has no year and gets 2026 from the span.
it.each([
  ['T/I Lipa NHS 08/17/2026', true, '2026-08-17'],
  ['TRANSFEREE FROM LIPA NHS, June 22', true, '2026-06-22'],
  ['Transferred in 6-22-26', true, '2026-06-22'],
  ['Late enrollee 06/12/2026', false, '2026-06-12'],
  ['CCT 1234 06/01/2024; LE 06/12/2026', false, '2026-06-12'],
  ['06/12/2026 LATE ENROLMENT', false, '2026-06-12'],
  ['LE', false, null],
])('reads how and when somebody came: %s', (remarks, isTransfer, day) => {
  expect(readRemarks(remarks, year)).toEqual({
    hasLeft: false,
    isUnclear: false,
    entry: { isTransfer, day },
  });
});

// A dropout beside B/A counts only with a day from 2026-06-01 on.
it.each([
  'To follow: PSA',
  'B/A 06/05/2026, dropped out 2024',
  'Balik-Aral; dropped 03/15/2024',
  'At risk of dropping out',
  'Late registration of birth',
  'LWD – hearing',
])('reads nothing about a way in or out: %s', (remarks) => {
  expect(readRemarks(remarks, year)).toEqual({ hasLeft: false, isUnclear: false, entry: null });
});

it.each([
  ['ABAD, ISAGANI G.', ['Abad', 'Isagani', 'G.']],
  ['ABAD, MA. TERESA J JR.', ['Abad', 'Ma. Teresa', 'J']],
  ['ABAD, JOHN B, GARCIA', ['Abad', 'John B', 'Garcia']],
  ['TALA, -, -', ['N/A', 'Tala', null]],
  ['-, TALA', ['N/A', 'Tala', null]],
  ['TALA', null],
  ['ABAD, -, GARCIA', null],
])('takes %s apart', (text, parts) => {
  const name = readName([text]);
  expect(name && [name.lastname, name.firstname, name.middlename]).toEqual(parts);
});
