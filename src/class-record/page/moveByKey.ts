import type { KeyboardEvent } from 'react';

const steps: Record<string, [down: number, right: number]> = {
  Enter: [1, 0],
  ArrowDown: [1, 0],
  ArrowUp: [-1, 0],
  ArrowLeft: [0, -1],
  ArrowRight: [0, 1],
};

/**
 * Moves through a table of scores as in a spreadsheet; locked scores and sums are passed over. Enter and the vertical
 * arrows carry the open field along, so that a quiz is typed down its column. To the sides, an open field keeps the
 * arrows for its text.
 */
export function moveByKey(event: KeyboardEvent<HTMLElement>): void {
  const from = event.target;
  const step = steps[event.key];
  if (!(from instanceof HTMLElement) || !from.matches('.score-cell') || !step) return;
  const typing = from instanceof HTMLInputElement;
  const [down, right] = step;
  if (typing ? right !== 0 : event.key === 'Enter') return;
  event.preventDefault();

  const cell = from.closest('td');
  const body = cell?.closest('tbody');
  const rows = [...(body?.rows ?? [])];
  let row = rows.findIndex((known) => known.contains(from)) + down;
  let column = (cell?.cellIndex ?? 0) + right;
  const columnCount = cell?.parentElement?.childElementCount ?? 0;
  for (; rows[row] && column >= 0 && column < columnCount; row += down, column += right) {
    const score = rows[row]?.cells[column]?.querySelector<HTMLButtonElement>('button.score-cell');
    if (!score) continue;
    if (typing) score.click();
    else score.focus();
    return;
  }
}
