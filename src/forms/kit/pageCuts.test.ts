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
  expect(pageCuts(height, 1000, rowBottoms).map(({ start, end }) => [start, end])).toEqual(pages);
});
