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
