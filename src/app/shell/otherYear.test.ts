import { expect, test } from 'vitest';
import { otherYear } from './otherYear';

const past = { id: 1, label: '2025-2026', start_date: '2025-06-09' };
const present = { id: 2, label: '2026-2027', start_date: '2026-06-08', is_current: true };
const ended = { ...present, is_current: false };
const next = { id: 3, label: '2027-2028', start_date: '2027-06-07' };
const registrar = { canManageRecords: true, canEncode: false };

test.each([
  ['the present year', '2026-10-06', present, [present, past], undefined],
  ['an earlier one', '2026-10-06', past, [present, past], 'Back to 2026-2027'],
  [
    'the running one, before the present one has begun',
    '2026-05-20',
    past,
    [present, past],
    'Open 2026-2027',
  ],
  ['one that is prepared ahead', '2027-03-01', next, [next, present, past], 'Open 2026-2027'],
  ['the last one, in May, when none is the present one', '2027-05-03', ended, [past, ended], undefined],
  ['an earlier one, when none is the present one', '2027-05-03', past, [past, ended], 'Back to 2026-2027'],
])('in %s', (_year, today, school_year, school_years, wayThere) => {
  const said = otherYear({ school_year, scope_options: { school_years } }, registrar, today);
  expect(said?.wayThere).toBe(wayThere);
  if (said) expect(said.text).toContain(`${school_year.label}: new learners, marks and grades go there.`);
});

test('who enters neither learners nor marks reads only which year it is', () => {
  const context = { school_year: past, scope_options: { school_years: [present, past] } };
  const nurse = { canManageRecords: false, canEncode: false };
  expect(otherYear(context, nurse, '2026-10-06')?.text).toBe('This is the school year 2025-2026.');
});
