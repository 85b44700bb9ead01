import { moveWordList, parseWordScores } from '../../rules/scrabble/moves';
import type { ScrabbleGame, ScrabbleMove } from '../../rules/scrabble/types';
import { playerAt, type WordReviewEntry } from '../state';

export const moveKey = ({ id, created_at, seat, words, points }: ScrabbleMove) =>
  [id ?? created_at, seat, words, points].join(':');

/** What there is to read of a play that has just been made; null when it formed no word. */
export function reviewOf(game: Pick<ScrabbleGame, 'players'>, move: ScrabbleMove): WordReviewEntry | null {
  const words = moveWordList(move);
  if (move.type !== 'play' || words.length === 0) return null;
  const player = playerAt(game, move.seat);
  return {
    id: moveKey(move),
    source: 'turn',
    name: player?.name ?? 'Player',
    words,
    points: move.points ?? 0,
    bonus: move.tiles_used === 7 ? 50 : 0,
    total: player?.score ?? 0,
  };
}

/** The tens that the best word has reached, from 20 to 100; 0 for an ordinary play. */
export function achievementTier(move: ScrabbleMove): number {
  const best = Math.max(0, ...parseWordScores(move).map(({ points }) => points));
  const tier = Math.min(100, Math.floor(best / 10) * 10);
  return tier >= 20 ? tier : 0;
}

/** More than any play before it, and no small one. */
export const isTopScore = (moves: readonly ScrabbleMove[]): boolean => {
  const [newest, ...earlier] = moves.filter(({ type }) => type === 'play').map(({ points }) => points);
  return newest !== undefined && newest >= Math.max(25, ...earlier);
};
