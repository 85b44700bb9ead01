import type { BoardKind, OnlineGame } from '../types';

/** The letter and number on the edges of the board. Chess names its squares itself. */
export function gameSquareLabel(
  index: number | string | null | undefined,
  kind: BoardKind,
  game?: OnlineGame | null,
): string {
  if (index === null || index === undefined) return '';
  if (typeof index === 'string') return index;
  const state = game && 'state' in game ? game.state : null;
  const columns = state?.columns ?? (kind === 'generals' ? 9 : 8);
  const rows = state?.rows ?? 8;
  return `${String.fromCharCode(65 + (index % columns))}${rows - Math.floor(index / columns)}`;
}
