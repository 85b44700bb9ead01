/*
 * Turns a board square or a past move into an entry for the store's review list, to which
 * `scrabble.review` appends. A square gives the words found through it and no points; a move gives
 * its word list with its points and bonus.
 */
import { moveWordList } from '../../rules/scrabble/moves';
import { wordsThroughSquare } from '../../rules/scrabble/play';
import type { ScrabbleMove } from '../../rules/scrabble/types';
import type { Scrabble } from '../scrabbleStore';
import { playerAt } from '../state';

/** Opens what is known of the words that cross on a square. */
export function studySquare(scrabble: Scrabble, index: number): void {
  const { game } = scrabble.get();
  const words = game ? wordsThroughSquare(game.board, index) : [];
  if (words.length === 0) return;
  scrabble.review({ source: 'board', name: 'Board words', words: words.map((word) => ({ word })), bonus: 0 });
}

/** The words of a move, the chosen one first. */
export function wordsFrom(move: ScrabbleMove, chosen: string) {
  const words = moveWordList(move);
  // Both filters keep the order within their group, and a chosen word that isn't in the move
  // leaves the list as it was.
  return [...words.filter(({ word }) => word === chosen), ...words.filter(({ word }) => word !== chosen)];
}

export function studyMove(scrabble: Scrabble, move: ScrabbleMove, chosen: string): void {
  const { game } = scrabble.get();
  // Exactly 7 tiles earn the bonus of 50; 6 tiles give 0.
  scrabble.review({
    source: 'history',
    name: (game && playerAt(game, move.seat)?.name) ?? 'Player',
    words: wordsFrom(move, chosen),
    points: move.points ?? 0,
    bonus: move.tiles_used === 7 ? 50 : 0,
  });
}
