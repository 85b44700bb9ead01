/*
 * Reduces a move to what its sound depends on: the premiums its tiles lie on, its number of words,
 * whether seven tiles were used, and its points.
 */
import { premiumAt } from '../../rules/scrabble/board';
import { placementOf } from '../../rules/scrabble/moves';
import type { ScrabbleMove } from '../../rules/scrabble/types';

/** What can be heard of a play. */
export type MoveSound = { bonuses: string[]; wordCount: number; bingo: boolean; points: number };

export function moveSoundInfo(move: ScrabbleMove): MoveSound {
  // Blank pieces are no words: "CAT,,DOG" counts 2 and absent words count 0. Points that give no
  // number become 0.
  return {
    bonuses: placementOf(move).flatMap(({ index }) => premiumAt(index) ?? []),
    wordCount: (move.words ?? '').split(',').filter((word) => word.trim()).length,
    bingo: move.tiles_used === 7,
    points: Number(move.points) || 0,
  };
}
