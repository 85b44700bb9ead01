import { RuleViolation } from '../ruleViolation.ts';
import {
  boardSize,
  centre,
  neighbourSquare,
  rowOf,
  type ScrabbleBoard,
  type ScrabbleCell,
  squareCount,
  squarePremium,
} from './board.ts';
import { blank, rackSize, scrabbleTileValues, withoutTile } from './tiles.ts';

/** The allowed words, in capitals. */
export type GameLexicon = ReadonlySet<string>;

/** One tile put down. A blank shows the letter that was chosen for it. */
export type ScrabblePlacement = { index: number; tile: string; letter?: string };
export type ScoredWord = { word: string; points: number; cells: number[] };
export type ScrabblePlayResult = {
  board: ScrabbleBoard;
  rack: string[];
  points: number;
  words: ScoredWord[];
  tiles_used: number;
};

const across = 1;
const down = boardSize;
const bingoBonus = 50;

const shownLetter = ({ letter, tile }: ScrabblePlacement) => String(letter || tile).toUpperCase();

/** The covered squares in one line through a covered one, in reading order. */
export function runThrough(board: ScrabbleBoard, index: number, step: number): number[] {
  let start = index;
  for (let back = neighbourSquare(start, -step); back !== null && board[back]; ) {
    start = back;
    back = neighbourSquare(start, -step);
  }
  const run: number[] = [];
  for (let at: number | null = start; at !== null && board[at]; at = neighbourSquare(at, step)) run.push(at);
  return run;
}

export const spell = (board: ScrabbleBoard, cells: readonly number[]) =>
  cells.map((index) => board[index]?.letter ?? '').join('');

/** Null when the squares lie in several rows and several columns. */
function directionOf(board: ScrabbleBoard, squares: readonly number[]): number | null {
  const [first = 0] = squares;
  const sameRow = squares.every((index) => rowOf(index) === rowOf(first));
  if (!sameRow && !squares.every((index) => index % boardSize === first % boardSize)) return null;
  if (squares.length > 1) return sameRow ? across : down;
  const touches = [-down, down].some((step) => board[neighbourSquare(first, step) ?? -1]);
  return touches ? down : across;
}

/** The main word first, then what each tile forms with its neighbours in the other direction. */
function runsOf(board: ScrabbleBoard, squares: readonly number[], step: number, from: number): number[][] {
  const cross = step === across ? down : across;
  return [runThrough(board, from, step), ...squares.map((index) => runThrough(board, index, cross))].filter(
    (run) => run.length > 1,
  );
}

function takeTiles(board: ScrabbleBoard, rack: readonly string[], placements: readonly ScrabblePlacement[]) {
  const placed: Record<number, ScrabbleCell> = {};
  let left = [...rack];
  for (const placement of placements) {
    const { index } = placement;
    const letter = shownLetter(placement);
    const tile = String(placement.tile ?? '').toUpperCase();
    const value = scrabbleTileValues[tile];
    const isOnBoard = Number.isInteger(index) && index >= 0 && index < squareCount;
    const fits = isOnBoard && !board[index] && !placed[index];
    if (!fits || value === undefined || !/^[A-Z]$/.test(letter) || (tile !== blank && tile !== letter)) {
      throw new RuleViolation('Invalid tile placement.');
    }
    const rest = withoutTile(left, tile);
    if (!rest) throw new RuleViolation('That tile is not on your rack.');
    left = rest;
    placed[index] = { letter, value, blank: tile === blank };
  }
  return { placed, left };
}

/** What the play makes of board and rack, with its score. Throws the rule that it breaks. */
export function validateScrabblePlay(
  board: ScrabbleBoard,
  rack: readonly string[],
  placements: readonly ScrabblePlacement[],
  lexicon: GameLexicon,
): ScrabblePlayResult {
  if (placements.length < 1 || placements.length > rackSize) {
    throw new RuleViolation('Place one to seven tiles.');
  }
  const { placed, left } = takeTiles(board, rack, placements);
  const merged = { ...board, ...placed };
  const squares = Object.keys(placed).map(Number);
  const step = directionOf(board, squares);
  if (step === null) throw new RuleViolation('Tiles must be in one row or column.');
  const line = runThrough(merged, squares[0] ?? 0, step);
  if (!squares.every((index) => line.includes(index))) {
    throw new RuleViolation('Tiles may not leave gaps in the word.');
  }
  const isFirst = Object.keys(board).length === 0;
  if (isFirst && !squares.includes(centre)) {
    throw new RuleViolation('The first word must cover the center square.');
  }
  const connects = (index: number) =>
    [across, -across, down, -down].some((side) => board[neighbourSquare(index, side) ?? -1]);
  if (!isFirst && !squares.some(connects)) throw new RuleViolation('Your word must connect to the board.');

  const runs = runsOf(merged, squares, step, squares[0] ?? 0);
  if (runs.length === 0) throw new RuleViolation('A play must form a word of at least two letters.');
  const words = runs.map((cells) => {
    const word = spell(merged, cells);
    if (!lexicon.has(word)) throw new RuleViolation(`${word} is not in the game word list.`);
    return { word, points: scoreOf(merged, cells, placed), cells };
  });
  const bonus = placements.length === rackSize ? bingoBonus : 0;
  const points = words.reduce((sum, word) => sum + word.points, bonus);
  return { board: merged, rack: left, points, words, tiles_used: placements.length };
}

/** Premium squares count only for the tiles that have just come down on them. */
function scoreOf(board: ScrabbleBoard, cells: readonly number[], placed: ScrabbleBoard): number {
  let sum = 0;
  let times = 1;
  for (const index of cells) {
    const premium = placed[index] ? squarePremium(index) : '';
    const value = board[index]?.value ?? 0;
    sum += value * (premium === 'DL' ? 2 : premium === 'TL' ? 3 : 1);
    times *= premium === 'DW' ? 2 : premium === 'TW' ? 3 : 1;
  }
  return sum * times;
}

/** The words that a draft spells so far, whether or not it may be played. */
export function previewScrabbleWords(
  board: ScrabbleBoard,
  placements: readonly ScrabblePlacement[],
  lexicon?: GameLexicon | null,
): { word: string; cells: number[]; valid: boolean }[] {
  if (placements.length === 0) return [];
  const draft = placements.map((placement) => [
    placement.index,
    { letter: shownLetter(placement), value: 0, blank: false },
  ]);
  const merged: ScrabbleBoard = { ...board, ...Object.fromEntries(draft) };
  const squares = placements.map(({ index }) => index);
  const step = directionOf(board, squares);
  if (step === null) return [];
  return runsOf(merged, squares, step, squares[0] ?? 0).map((cells) => {
    const word = spell(merged, cells);
    return { word, cells, valid: lexicon?.has(word) ?? false };
  });
}

export function wordsThroughSquare(board: ScrabbleBoard, index: number): string[] {
  if (!board[index]) return [];
  const runs = [across, down].map((step) => runThrough(board, index, step)).filter((run) => run.length > 1);
  return [...new Set(runs.map((cells) => spell(board, cells)))];
}
