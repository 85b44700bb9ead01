import type { SyntheticEvent } from 'react';
import { scoreGuideCellClasses } from '../../scoreGuide';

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
