/*
 * Checks which guide classes each cell of a small grid gets, and that only the base class remains
 * when nothing is hovered.
 */
import { expect, test } from 'vitest';
import { scoreGuideCellClasses } from './scoreGuide';

test('the guide runs from the name to the hovered cell and down its column', () => {
  // Leaves a row below and a column to the right, which must stay unmarked.
  const hovered = { rowIndex: 1, columnIndex: 2 };
  const marks = [0, 1, 2].map((row) =>
    [0, 1, 2, 3].map((column) => scoreGuideCellClasses('score', hovered, row, column)),
  );
  expect(marks).toEqual([
    ['score', 'score', 'score tvr-hover-column-guide', 'score'],
    [
      'score tvr-hover-row-anchor',
      'score tvr-hover-row-guide',
      'score tvr-hover-row-guide tvr-hover-column-guide tvr-hover-target',
      'score',
    ],
    ['score', 'score', 'score', 'score'],
  ]);
  expect(scoreGuideCellClasses('score', null, 0, 0)).toBe('score');
});
