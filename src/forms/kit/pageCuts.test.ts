/*
 * Checks where a tall sheet is cut into pages 1000 high, first by its rows alone, then with a
 * table whose head is repeated.
 */
import { expect, test } from 'vitest';
import { pageCuts } from './pageCuts';

test.each([
  ['a short sheet is one page', 900, [300, 600, 900], [[0, 900]]],
  [
    'a cut falls below the last row that fits',
    1500,
    [540, 560, 990, 1010],
    [
      [0, 990],
      [990, 1500],
    ],
  ],
  [
    'a row ending with the page counts, one at 55 % does not',
    1200,
    [550, 1000],
    [
      [0, 1000],
      [1000, 1200],
    ],
  ],
  [
    'without a row in reach the page is filled',
    2100,
    [550, 1600],
    [
      [0, 1000],
      [1000, 1600],
      [1600, 2100],
    ],
  ],
])('%s', (_what, height, rowBottoms, pages) => {
  // Only the bounds are compared here; heads have their own test.
  expect(pageCuts(height, 1000, rowBottoms).map(({ start, end }) => [start, end])).toEqual(pages);
});

// The head is 100 high, so the second page has room for 900 from 990 on, up to 1890. It therefore
// ends at the row at 1880 rather than 1900.
test('a table that runs on takes its head along, and leaves room for it', () => {
  const table = { head: { start: 100, end: 200 }, bottom: 1900 };
  const rows = [990, 1880, 1900];
  expect(pageCuts(2000, 1000, rows, [table])).toEqual([
    { start: 0, end: 990 },
    { start: 990, end: 1880, head: table.head },
    { start: 1880, end: 2000, head: table.head },
  ]);
  // What follows the table stands alone.
  expect(pageCuts(2000, 1000, [1000], [{ ...table, bottom: 1000 }]).at(-1)).toEqual({
    start: 1000,
    end: 2000,
  });
});
