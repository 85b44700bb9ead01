import { boardSize, rowOf, type ScrabbleBoard } from './board.ts';
import { runThrough, type ScoredWord, type ScrabblePlacement, spell } from './play.ts';
import type { ScrabbleMove } from './types.ts';

type Words = Pick<ScrabbleMove, 'words' | 'word_scores'>;
type MoveWord = { word: string; points: number | null; cells?: number[] };

/** Lists come as they are, or as JSON texts. */
function listOf<Entry>(value: unknown): Entry[] {
  try {
    const list = typeof value === 'string' ? JSON.parse(value) : value;
    return Array.isArray(list) ? list : [];
  } catch {
    return [];
  }
}

export const parseWordScores = ({ word_scores }: Words) => listOf<ScoredWord>(word_scores);

export const placementOf = ({ placement }: Pick<ScrabbleMove, 'placement'>) =>
  listOf<ScrabblePlacement>(placement);

/** The main word first. */
export function moveWordList(move: Words): MoveWord[] {
  const scored = parseWordScores(move);
  const words: MoveWord[] =
    scored.length > 0
      ? scored
      : (move.words ?? '').split(', ').flatMap((word) => (word ? [{ word, points: null }] : []));
  return words.filter(({ word }) => /^[A-Za-z]{2,15}$/.test(word));
}

/** Where the main word of a move lies. */
export function lastWordCells(move: Words & Pick<ScrabbleMove, 'placement'>, board: ScrabbleBoard): number[] {
  const [main] = moveWordList(move);
  if (main?.cells) return main.cells;
  const placed = placementOf(move).map(({ index }) => index);
  const [first] = placed;
  if (!main || first === undefined || !board[first]) return [];
  const inRow = placed.every((index) => rowOf(index) === rowOf(first));
  const steps = placed.length === 1 ? [1, boardSize] : [inRow ? 1 : boardSize];
  const runs = steps.map((step) => runThrough(board, first, step));
  return runs.find((cells) => spell(board, cells) === main.word.toUpperCase()) ?? [];
}
