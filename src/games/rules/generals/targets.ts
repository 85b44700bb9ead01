import { distance, fields, fightTogether, type GeneralsKind } from './field.ts';

type Board = { kind: GeneralsKind; teams?: boolean; pieces: { square: number; side: number }[] };

/** What an army may do now: arrange its pieces, move one of them, or only look on. */
export type Stance = 'deploying' | 'moving' | 'resting';

/** Whether a piece may be put down there, as far as its player can know. An enemy is no obstacle. */
export function mayGoTo(
  board: Board,
  side: number | null,
  stance: Stance,
  from: number,
  to: number,
): boolean {
  const { kind, teams = false, pieces } = board;
  const field = fields[kind];
  const isOnBoard = to >= 0 && to < field.columns * field.rows;
  if (side === null || stance === 'resting' || to === from || !isOnBoard) return false;
  if (stance === 'deploying') return field.isHome(side, to);
  const standing = pieces.find(({ square }) => square === to);
  return distance(field, from, to) === 1 && !(standing && fightTogether(teams, standing.side, side));
}
