import type { SyntheticEvent } from 'react';
import './scoreGuide.css';

/** The cell under the pointer or the keyboard focus. Row 0 is the first learner, column 0 the names. */
type GuideCell = { rowIndex: number; columnIndex: number };

/** Draws the line from the learner's name to the hovered cell and from the top of its column down to it. */
export function scoreGuideCellClasses(
  baseClasses: string,
  hovered: GuideCell | null,
  row: number,
  column: number,
): string {
  const inRow = hovered?.rowIndex === row;
  const inColumn = hovered?.columnIndex === column;
  return [
    baseClasses,
    inRow && column === 0 && 'tvr-hover-row-anchor',
    inRow && column >= 1 && column <= hovered.columnIndex && 'tvr-hover-row-guide',
    inColumn && row <= hovered.rowIndex && 'tvr-hover-column-guide',
    inRow && inColumn && 'tvr-hover-target',
  ]
    .filter(Boolean)
    .join(' ');
}

const columnHead = 'tvr-hover-column-header';
const marks = [
  'tvr-hover-row-anchor',
  'tvr-hover-row-guide',
  'tvr-hover-column-guide',
  'tvr-hover-target',
  columnHead,
];

const learnerRows = 'tr[data-learner]';

/**
 * Draws the guide to the cell under the pointer or the focus straight into the table: a moving pointer must not make
 * sixty rows render.
 */
function paintScoreGuide(table: HTMLTableElement, target: EventTarget | null): void {
  for (const cell of table.querySelectorAll(`.${marks.join(', .')}`)) cell.classList.remove(...marks);
  const cell = target instanceof Element ? target.closest<HTMLTableCellElement>(`${learnerRows} > *`) : null;
  const head = cell && table.querySelector(`thead [data-column="${cell.cellIndex}"]`);
  if (!cell || !head) return;
  const rows = [...table.querySelectorAll<HTMLTableRowElement>(learnerRows)];
  const row = rows.findIndex((known) => known.contains(cell));
  const hovered = { rowIndex: row, columnIndex: cell.cellIndex };
  rows.slice(0, hovered.rowIndex + 1).forEach((row, rowIndex) => {
    const isHoveredRow = rowIndex === hovered.rowIndex;
    const reached = [...row.cells].slice(isHoveredRow ? 0 : hovered.columnIndex, hovered.columnIndex + 1);
    for (const passed of reached) {
      const classes = scoreGuideCellClasses('', hovered, rowIndex, passed.cellIndex);
      passed.classList.add(...classes.split(' ').filter(Boolean));
    }
  });
  head.classList.add(columnHead);
}

const paint = ({ currentTarget, target }: SyntheticEvent<HTMLTableElement>) =>
  paintScoreGuide(currentTarget, target);
const clear = ({ currentTarget }: SyntheticEvent<HTMLTableElement>) => paintScoreGuide(currentTarget, null);

/** For a table whose learner rows carry `data-learner` and whose column heads carry `data-column`. */
export const scoreGuideEvents = {
  onPointerOver: paint,
  onPointerLeave: clear,
  onFocus: paint,
  onBlur: clear,
};
