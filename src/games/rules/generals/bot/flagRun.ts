/*
 * Searches outwards from the flag, one step a round, so the first goal square found is among the
 * nearest. Each square remembers the first step that led to it, and that step is the answer.
 */
import { distance, fields, neighboursOf } from '../field.ts';
import type { SeenGame } from '../view.ts';

/** The first step of a flag that can walk to the enemy's back row before any enemy reaches it on its way. */
export function flagRun(game: SeenGame, side: number): { from: number; to: number } | null {
  const field = fields[game.kind];
  const flag = game.pieces.find((piece) => piece.side === side && piece.rank === 'FLAG');
  if (!field.goalRow || !flag) return null;
  const goal = field.goalRow(side);
  const enemies = game.pieces.filter((piece) => piece.side !== side);
  const taken = new Set(game.pieces.map(({ square }) => square));
  const reached = new Set([flag.square]);
  let edge = [{ square: flag.square, first: flag.square }];
  for (let steps = 1; edge.length > 0; steps += 1) {
    const next: typeof edge = [];
    for (const { square, first } of edge) {
      for (const to of neighboursOf(game.kind, square)) {
        // After `steps` moves of the flag an enemy has made one fewer and is about to move. At
        // distance 1 it could take the flag after its first step, so equal distance is too near.
        const isSafe = enemies.every((enemy) => distance(field, enemy.square, to) > steps);
        if (reached.has(to) || taken.has(to) || !isSafe) continue;
        const start = steps === 1 ? to : first;
        if (Math.floor(to / field.columns) === goal) return { from: flag.square, to: start };
        reached.add(to);
        next.push({ square: to, first: start });
      }
    }
    edge = next;
  }
  return null;
}
