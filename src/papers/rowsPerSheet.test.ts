/*
 * Checks how rows of measured heights are dealt out to sheets, and how a list is then cut by those
 * counts.
 */
import { expect, test } from 'vitest';
import { rowsPerSheet, splitRows } from './rowsPerSheet';

const rows = (count: number, height = 10) => Array<number>(count).fill(height);

// The first case fits exactly: 1000 less a head of 200 leaves 800, for 60 rows of 10 and a tail of
// 200.
test.each([
  ['a short list with its signatures', rows(60), 200, [60]],
  ['signatures that no longer fit take rows along', rows(79), 200, [50, 29]],
  ['a full class', rows(150), 200, [57, 57, 36]],
  ['high rows', [...rows(10, 300), ...rows(10)], 200, [2, 2, 2, 2, 2, 10]],
  ['an empty list', [], 200, [0]],
])('%s', (_what, heights, tail, counts) => {
  expect(rowsPerSheet({ room: 1000, head: 200, rows: heights, tail })).toEqual(counts);
});

test('nobody is lost when the list has changed since it was measured', () => {
  // The last sheet takes the surplus row.
  expect(splitRows([1, 2, 3, 4, 5], [2, 2])).toEqual([
    [1, 2],
    [3, 4, 5],
  ]);
  expect(splitRows([1], [2, 2])).toEqual([[1]]);
  expect(splitRows([], [2, 2])).toEqual([[]]);
  expect(splitRows([1, 2], [])).toEqual([[1, 2]]);
});
