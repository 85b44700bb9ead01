/*
 * Runs field checks through `readFields`, as for a request's body, and pins down what they refuse,
 * what they turn a value into and how errors are named. The two tables pass single values through
 * `read`; the last test sends a whole list.
 */
import { expect, it } from 'vitest';
import {
  type Check,
  date,
  flag,
  id,
  ids,
  listOf,
  number,
  optional,
  personName,
  readFields,
  recentDate,
  text,
  wholeNumber,
} from './fields.ts';

/**
 * Makes today 6 October 2026 in Manila, so that 2024-10-06 is the oldest day that `recentDate`
 * takes unless an older one is stored.
 */
const now = new Date('2026-10-06T09:05:00+08:00');
const read = (check: Check<unknown>, value: unknown) => readFields({ value }, { value: check }).value;

// Some fail for a reason that doesn't show: '1e999' becomes Infinity, which is no NaN but lies
// above the highest number allowed. The name has 53 characters, more than ten times 5, and is
// refused before its unseen ones are dropped.
it.each<[string, Check<unknown>, unknown[]]>([
  ['a number', number(), [undefined, null, '', '  ', 'many', {}, [], [5], true, -1, '1e999']],
  ['a whole number', wholeNumber(), [1.5, '1.5', ' ', [1]]],
  ['a record', id, [0, '0', 2.5, [7]]],
  ['records', ids, [undefined, 5, '5', [[5]], [true], [1.5], [''], [null], Array(5_001).fill(5)]],
  [
    'a date',
    date,
    [
      ...['2026-02-30', '2026-10', 20261006, ['2026-10-06'], { date: '2026-10-06' }, '2026-10-06x'],
      ...['1899-12-31', '2101-01-01', '9999-12-31'],
    ],
  ],
  ['a recent day', recentDate(now, '2016-10-05'), ['2026-10-07', '2024-10-05', '2016-10-04']],
  ['a flag', flag, [undefined, null, '', 2, 'yes', [], [true], {}]],
  ['a text', text(5), [undefined, '   ', {}, ['a'], true, 'longer']],
  ['a name, but many times as long', personName(5), [`Ana${'\u200b'.repeat(50)}`]],
])('refuses what is not %s', (_name, check, values) => {
  for (const value of values) expect(() => read(check, value), JSON.stringify(value)).toThrow();
});

it.each<[Check<unknown>, unknown, unknown]>([
  [flag, '0', false],
  [flag, 'true', true],
  [optional(flag, false), undefined, false],
  [optional(text()), '   ', null],
  [optional(number()), ' ', null],
  [number(), ' 7.5 ', 7.5],
  [date, '2026-10-06T08:00:00Z', '2026-10-06'],
  [recentDate(now), '2024-10-06', '2024-10-06'],
  [recentDate(now, '2016-10-05'), '2016-10-05', '2016-10-05'],
])('reads a value that fits', (check, value, expected) => {
  expect(read(check, value)).toBe(expected);
});

it('names the field of a list’s entry, all that don’t fit at once', () => {
  const payments = listOf({ payer: text(), amount: number(1) });
  const sent = [{ payer: 'Ana', amount: 5 }, { payer: ' ', amount: 0 }, { payer: 'Ben' }];
  // Entries count from 0 and the first one fits, so no key starts with `payments.0`.
  const refused = {
    'payments.1.payer': ['Payer is required.'],
    'payments.1.amount': ['Amount must be at least 1.'],
    'payments.2.amount': ['Amount is required.'],
  };
  expect(() => readFields({ payments: sent }, { payments })).toThrow(
    expect.objectContaining({ status: 422, details: { errors: refused } }),
  );
});
