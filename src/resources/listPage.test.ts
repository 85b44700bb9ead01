/*
 * Checks that list replies of several shapes are read into the same rows and pagination, and that
 * ids are gathered across pages.
 */
import { expect, test } from 'vitest';
import { collectRecordIds, normalizeListResponse } from './listPage';

const page = (current_page: number, last_page: number, per_page: number, total: number) => ({
  current_page,
  last_page,
  per_page,
  total,
});

// In the third case `pages: 0` counts as absent and becomes 1, while the page size and total fall
// back to the one row found.
test.each([
  ['a bare list', [1, 2], [1, 2], page(1, 1, 2, 2)],
  ['items with their pagination', { items: [1], pagination: page(2, 3, 1, 3) }, [1], page(2, 3, 1, 3)],
  ['a list one level deeper', { data: { data: [1], meta: { page: 2, pages: 0 } } }, [1], page(2, 1, 1, 1)],
  ['nothing', {}, [], page(1, 1, 0, 0)],
])('reads %s', (_, payload, items, pagination) => {
  expect(normalizeListResponse(payload)).toEqual({ items, pagination });
});

// The reply names 3 as the last page, which ends the requests. Each page also holds an id of 0,
// which is dropped.
test('collects the ids of all pages in their order', async () => {
  const asked: number[] = [];
  const ids = await collectRecordIds(async ({ page: number, per_page }) => {
    asked.push(number);
    return { items: [{ id: number * 10 }, { id: 0 }], pagination: page(number, 3, per_page, 6) };
  });
  expect([asked, ids]).toEqual([
    [1, 2, 3],
    [10, 20, 30],
  ]);
});
