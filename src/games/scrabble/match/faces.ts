/*
 * Turns the state of a match into one plain description per square: text, value, kind, last word,
 * validity and spoken label. squareFaces gathers what all squares need, the other player's shared
 * draft and the cells of the last word, then calls faceOf for each index. The previous result is
 * kept in a module variable, both to answer repeated calls at once and to reuse the objects of
 * unchanged squares.
 */
import { boardSize, premiumAt, squareCount } from '../../rules/scrabble/board';
import { lastWordCells } from '../../rules/scrabble/moves';
import { scrabbleTileValues } from '../../rules/scrabble/tiles';
import { mySeat, type ScrabbleState } from '../state';
import { draftCheck } from './draft';
import { onlineOf } from './turn';

/** How one square of the board looks. */
export type SquareFace = {
  text: string;
  value: string;
  /** What lies there: for good, of the own draft, of another player's, or nothing. */
  kind: 'board' | 'own' | 'shared' | 'empty';
  premium: string;
  isLast: boolean;
  validity: '' | 'valid' | 'invalid';
  label: string;
};

function faceOf(
  index: number,
  state: ScrabbleState,
  shared: ReadonlyMap<number, string>,
  lastWord: ReadonlySet<number>,
): SquareFace {
  const { game, draft } = state;
  const premium = premiumAt(index) ?? '';
  const tile = game?.board[index];
  const own = draft.find((laid) => laid.index === index);
  const other = shared.get(index);
  const isLast = lastWord.has(index);
  // Indexes run row by row from 0, labels count from 1. On a board 15 wide, index 112 is 7 full
  // rows plus 7, so it reads row 8, column 8.
  const place = `Row ${Math.floor(index / boardSize) + 1}, column ${(index % boardSize) + 1}`;
  const common = { premium, isLast, validity: validityOf(index, state) };
  const name = tile ? `, ${tile.letter}` : premium && `, ${premium}`;
  const label = `${place}${name}${isLast ? ', last played word' : ''}`;
  // The order of these returns is the precedence: a tile of the board hides an own draft tile,
  // which hides a shared one.
  if (tile) return { ...common, kind: 'board', text: tile.letter, value: String(tile.value), label };
  if (own) {
    // The value is looked up by the tile and not by the letter, so a blank laid as some letter
    // doesn't show that letter's value.
    const value = String(scrabbleTileValues[own.tile] ?? 0);
    return { ...common, kind: 'own', text: own.letter, value, label: `${place}, ${own.letter}` };
  }
  if (other) return { ...common, kind: 'shared', text: other, value: '•', label };
  return { ...common, kind: 'empty', text: premium === 'START' ? '★' : premium, value: '', label };
}

/**
 * A square in two words is valid only if both are. A laid tile that belongs to no word is invalid,
 * and other squares outside the words stay unmarked.
 */
function validityOf(index: number, state: ScrabbleState): SquareFace['validity'] {
  if (state.draft.length === 0) return '';
  const { words } = draftCheck(state);
  const own = words.filter(({ cells }) => cells.includes(index));
  if (own.length > 0) return own.every(({ valid }) => valid) ? 'valid' : 'invalid';
  return state.draft.some((laid) => laid.index === index) ? 'invalid' : '';
}

/**
 * Works only while the fields of a face are plain strings and booleans; a nested object would
 * differ each time and defeat the reuse.
 */
const isSame = (one: SquareFace, other: SquareFace) =>
  (Object.keys(one) as (keyof SquareFace)[]).every((key) => one[key] === other[key]);

let last: { inputs: unknown[]; faces: SquareFace[] } = { inputs: [], faces: [] };

/** All squares. One that looks as before is the same object, so that its component isn't drawn again. */
export function squareFaces(state: ScrabbleState): readonly SquareFace[] {
  const { game, draft, lexicon } = state;
  const inputs = [game, draft, lexicon];
  // Drafts of other players are part of game, so the three inputs cover them too. Anything new
  // that faceOf reads must be added to inputs, or squares would go stale.
  if (inputs.every((input, place) => input === last.inputs[place])) return last.faces;
  const drafts = onlineOf(state)?.drafts ?? [];
  const shared = new Map(
    (drafts.find(({ seat }) => !game || seat !== mySeat(game))?.placement ?? []).map(
      ({ index, letter, tile }) => [index, letter ?? tile] as const,
    ),
  );
  // Moves run newest first, so this finds the latest play and skips passes and exchanges after it.
  const play = game?.moves.find(({ type }) => type === 'play');
  const lastWord = new Set(play && game ? lastWordCells(play, game.board) : []);
  const faces = Array.from({ length: squareCount }, (_, index) => {
    const face = faceOf(index, state, shared, lastWord);
    const former = last.faces[index];
    return former && isSame(former, face) ? former : face;
  });
  last = { inputs, faces };
  return faces;
}
