import {
  type GameLexicon,
  previewScrabbleWords,
  type ScrabblePlayResult,
  validateScrabblePlay,
} from '../../rules/scrabble/play';
import { blank, shuffled } from '../../rules/scrabble/tiles';
import type { ScrabbleGame } from '../../rules/scrabble/types';
import type { Scrabble } from '../scrabbleStore';
import { type DraftTile, myRack, type ScrabbleState } from '../state';
import { canAct, isRackUsable } from './turn';

/** Tiles that lie on the board for now: laid, moved, taken back. */

const isCovered = ({ game }: ScrabbleState, index: number) => Boolean(game?.board[index]);

export function layTile(scrabble: Scrabble, rack_index: number, index: number): void {
  const state = scrabble.get();
  const { game, draft, exchange } = state;
  const tile = game && myRack(game)[rack_index];
  if (!tile || exchange || !canAct(state) || isCovered(state, index)) return;
  if (draft.some((laid) => laid.rack_index === rack_index && laid.index !== index)) {
    scrabble.set({ error: 'That rack tile is already on the board.' });
    return;
  }
  if (tile === blank) scrabble.set({ blank: { index, rack_index }, selectedTile: null });
  else put(scrabble, { index, tile, letter: tile, rack_index });
}

function put(scrabble: Scrabble, laid: DraftTile): void {
  const others = scrabble
    .get()
    .draft.filter(({ index, rack_index }) => index !== laid.index && rack_index !== laid.rack_index);
  scrabble.set({ draft: [...others, laid], selectedTile: null, blank: null, error: '' });
}

export function chooseBlankLetter(scrabble: Scrabble, letter: string): void {
  const state = scrabble.get();
  const { blank: waiting } = state;
  // The turn may have run out over the choice.
  if (!waiting || !canAct(state) || isCovered(state, waiting.index)) scrabble.set({ blank: null });
  else put(scrabble, { ...waiting, tile: blank, letter });
}

export function takeBack(scrabble: Scrabble, index: number): void {
  scrabble.set({ draft: scrabble.get().draft.filter((laid) => laid.index !== index) });
}

/** To another square, where a tile that lies there for now takes the old one. */
export function moveTile(scrabble: Scrabble, from: number, to: number): void {
  const state = scrabble.get();
  if (from === to || isCovered(state, to) || !canAct(state)) return;
  const place = (index: number) => (index === from ? to : index === to ? from : index);
  scrabble.set({ draft: state.draft.map((laid) => ({ ...laid, index: place(laid.index) })) });
}

export function tapSquare(scrabble: Scrabble, index: number): void {
  const state = scrabble.get();
  if (!canAct(state) || state.exchange) return;
  if (state.draft.some((laid) => laid.index === index)) takeBack(scrabble, index);
  else if (state.selectedTile !== null) layTile(scrabble, state.selectedTile, index);
}

export function tapRackTile(scrabble: Scrabble, place: number): void {
  const { exchange, selectedTile } = scrabble.get();
  if (exchange) {
    const isChosen = exchange.includes(place);
    scrabble.set({ exchange: isChosen ? exchange.filter((other) => other !== place) : [...exchange, place] });
  } else scrabble.set({ selectedTile: selectedTile === place ? null : place });
}

/** The order in which a rack is shown belongs to its letters: other tiles come as they were drawn. */
const versionOf = (game: ScrabbleGame) => `${game.id}:${myRack(game).join('')}`;

export function shownRack({ game, rackOrder }: Pick<ScrabbleState, 'game' | 'rackOrder'>): number[] {
  if (!game) return [];
  return rackOrder?.version === versionOf(game) ? rackOrder.places : myRack(game).map((_, place) => place);
}

function arrange(scrabble: Scrabble, change: (places: number[]) => number[]): void {
  const state = scrabble.get();
  if (!state.game || !isRackUsable(state)) return;
  scrabble.set({ rackOrder: { version: versionOf(state.game), places: change(shownRack(state)) } });
}

export const shuffleRack = (scrabble: Scrabble) => arrange(scrabble, (places) => shuffled(places));

/** The tile takes the place of the one that it is let go on. */
export const moveInRack = (scrabble: Scrabble, from: number, to: number) =>
  arrange(scrabble, (places) => {
    const target = places.indexOf(to);
    return places.filter((place) => place !== from).toSpliced(target, 0, from);
  });

export type DraftCheck = {
  /** Null for a draft that may not be played. */
  result: ScrabblePlayResult | null;
  words: ReturnType<typeof previewScrabbleWords>;
};

function check(
  game: ScrabbleGame | null,
  draft: readonly DraftTile[],
  lexicon: GameLexicon | null,
): DraftCheck {
  if (!game || draft.length === 0) return { result: null, words: [] };
  const words = previewScrabbleWords(game.board, draft, lexicon);
  try {
    return { words, result: lexicon && validateScrabblePlay(game.board, myRack(game), draft, lexicon) };
  } catch {
    return { words, result: null };
  }
}

let last: { inputs: unknown[]; check: DraftCheck } | null = null;

/** The same answer again until game, draft or word list has changed: board, strip and buttons ask for it at once. */
export function draftCheck({
  game,
  draft,
  lexicon,
}: Pick<ScrabbleState, 'game' | 'draft' | 'lexicon'>): DraftCheck {
  const inputs = [game, draft, lexicon];
  if (!last?.inputs.every((input, place) => input === inputs[place])) {
    last = { inputs, check: check(game, draft, lexicon) };
  }
  return last.check;
}
