import type { FocusEvent, SyntheticEvent } from 'react';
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

const learnerRows = '[data-learner]:not([hidden])';

/** What the guide has drawn in each grid. */
const drawn = new WeakMap<Element, Map<Element, string>>();

/**
 * Draws the guide to the cell under the pointer or the focus straight into the grid, and only where it has moved: a
 * moving pointer must not make sixty rows render.
 */
function paintScoreGuide(grid: HTMLElement, target: EventTarget | null): void {
  const before = drawn.get(grid) ?? new Map<Element, string>();
  const after = guideTo(grid, target);
  drawn.set(grid, after);
  for (const [cell, classes] of before) if (after.get(cell) !== classes) cell.classList.remove(...marks);
  for (const [cell, classes] of after) {
    if (before.get(cell) !== classes) cell.classList.add(...classes.split(' '));
  }
}

function guideTo(grid: HTMLElement, target: EventTarget | null): Map<Element, string> {
  const guide = new Map<Element, string>();
  const cell = target instanceof Element ? target.closest(`${learnerRows} > *`) : null;
  const own = cell?.parentElement;
  if (!cell || !own) return guide;
  const columnIndex = [...own.children].indexOf(cell);
  const head = grid.querySelector(`.grid__head [data-column="${columnIndex}"]`);
  if (!head) return guide;
  guide.set(head, columnHead);
  const rows = [...grid.querySelectorAll(learnerRows)];
  const hovered = { rowIndex: rows.indexOf(own), columnIndex };
  rows.slice(0, hovered.rowIndex + 1).forEach((row, rowIndex) => {
    const first = row === own ? 0 : columnIndex;
    for (let column = first; column <= columnIndex; column += 1) {
      const passed = row.children[column];
      const classes = scoreGuideCellClasses('', hovered, rowIndex, column).trim();
      if (passed && classes) guide.set(passed, classes);
    }
  });
  return guide;
}

const paint = ({ currentTarget, target }: SyntheticEvent<HTMLElement>) =>
  paintScoreGuide(currentTarget, target);
/** A key moves on before the guide follows. */
const paintLater = ({ currentTarget, target }: SyntheticEvent<HTMLElement>) => {
  requestAnimationFrame(() =>
    setTimeout(() => {
      if (target === document.activeElement) paintScoreGuide(currentTarget, target);
    }),
  );
};
const clear = ({ currentTarget }: SyntheticEvent<HTMLElement>) => paintScoreGuide(currentTarget, null);
const clearWhenLeft = (event: FocusEvent<HTMLElement>) => {
  if (!event.currentTarget.contains(event.relatedTarget)) clear(event);
};

/** For a `Grid` whose learner rows carry `data-learner` and whose column heads carry `data-column`. */
export const scoreGuideEvents = {
  onPointerOver: paint,
  onPointerLeave: clear,
  onFocus: paintLater,
  onBlur: clearWhenLeft,
};
