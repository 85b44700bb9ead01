/*
 * Checks how rows are cut into pages and which numbers a pager offers, mostly at the edges.
 */
import { expect, test } from 'vitest';
import { pagerNumbers, paginateRows } from './paginateRows';

const letters = [...'abcdefg'];

// Seven letters by three make three pages, so 9 becomes 3 and 0 becomes 1. An empty list still has
// one page.
test.each([
  [letters, 1, 'abc', 1, 3],
  [letters, 3, 'g', 3, 3],
  [letters, 9, 'g', 3, 3],
  [letters, 0, 'abc', 1, 3],
  [[], 4, '', 1, 1],
])('%j, page %i', (rows, asked, shown, page, pages) => {
  const result = paginateRows<string>(rows, asked, 3);
  expect({ ...result, rows: result.rows.join('') }).toEqual({ rows: shown, page, pages, total: rows.length });
});

test.each([
  [7, 20, [1, 5, 6, 7, 8, 9, 20]],
  [2, 20, [1, 2, 3, 4, 20]],
  [1, 1, [1]],
  [20, 20, [1, 18, 19, 20]],
])('the pager on page %i of %i', (current, pages, numbers) => {
  expect(pagerNumbers(current, pages)).toEqual(numbers);
});
