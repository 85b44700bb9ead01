import { breather } from '../breather.ts';
import { boardSize, centre, rowOf, type ScrabbleBoard, squareCount } from './board.ts';
import { type GameLexicon, type ScrabblePlacement, validateScrabblePlay } from './play.ts';
import { blank } from './tiles.ts';
import type { PlayableScrabble } from './types.ts';

export const scrabbleBotLevels = [
  { id: 'elementary', label: 'Elementary', maxLength: 3, maxChecks: 120, icon: '🌱', xpRate: 10 },
  { id: 'junior_high', label: 'Junior high', maxLength: 4, maxChecks: 250, icon: '🦊', xpRate: 15 },
  { id: 'senior_high', label: 'Senior high', maxLength: 5, maxChecks: 450, icon: '🦅', xpRate: 20 },
  { id: 'college', label: 'College', maxLength: 6, maxChecks: 700, icon: '🐯', xpRate: 25 },
  { id: 'professional', label: 'Professional', maxLength: 7, maxChecks: 1100, icon: '🐉', xpRate: 30 },
  { id: 'expert', label: 'Expert', maxLength: 7, maxChecks: 1800, icon: '🔥', xpRate: 35 },
] as const;
export type ScrabbleBotLevel = (typeof scrabbleBotLevels)[number];

export const usualBotLevel = scrabbleBotLevels[1];

export const botLevelOf = (id: string | null | undefined): ScrabbleBotLevel =>
  scrabbleBotLevels.find((level) => level.id === id) ?? usualBotLevel;

const longestTemplate = 7;
const mostAnchors = 40;
const mostOfLength = 2_400;
const mostWords = 12_000;

const wordsByLength = new WeakMap<GameLexicon, string[][]>();

/** The whole list is sorted for the first move: that takes a while, too. */
function* templatesOf(lexicon: GameLexicon): Generator<undefined, string[][]> {
  const known = wordsByLength.get(lexicon);
  if (known) return known;
  const lists: string[][] = Array.from({ length: longestTemplate + 1 }, () => []);
  let sorted = 0;
  for (const word of lexicon) {
    if (word.length >= 2) lists[word.length]?.push(word);
    sorted += 1;
    if (sorted % 1_000 === 0) yield;
  }
  wordsByLength.set(lexicon, lists);
  return lists;
}

/** Weak bots begin with short words, strong ones with long ones. */
function lengthsOf({ maxLength }: ScrabbleBotLevel): number[] {
  const lengths = Array.from({ length: maxLength - 1 }, (_, index) => index + 2);
  return maxLength <= 4 ? lengths : lengths.reverse();
}

/** The tiles for a word that begins on this square; null when it doesn't fit there. */
function tilesFor(
  board: ScrabbleBoard,
  rack: readonly string[],
  word: string,
  start: number,
  step: number,
): ScrabblePlacement[] | null {
  const end = start + (word.length - 1) * step;
  if (start < 0 || end >= squareCount || (step === 1 && rowOf(start) !== rowOf(end))) return null;
  const placements: ScrabblePlacement[] = [];
  const left = [...rack];
  for (let at = 0; at < word.length; at += 1) {
    const index = start + at * step;
    const letter = word[at] ?? '';
    const cell = board[index];
    if (cell) {
      if (cell.letter !== letter) return null;
      continue;
    }
    const tile = left.includes(letter) ? letter : blank;
    const held = left.indexOf(tile);
    if (held < 0) return null;
    left.splice(held, 1);
    placements.push({ index, tile, letter });
  }
  return placements.length > 0 && placements.length <= 7 ? placements : null;
}

/** Where a word can begin so that it crosses an anchor; on an empty board, so that it covers the centre. */
function* startsOf(board: ScrabbleBoard, anchors: readonly number[], word: string) {
  if (anchors.length === 0) {
    for (let at = 0; at < word.length; at += 1) yield [centre - at, 1] as const;
    return;
  }
  for (const anchor of anchors) {
    const letter = board[anchor]?.letter;
    for (let at = 0; at < word.length; at += 1) {
      if (word[at] !== letter) continue;
      yield [anchor - at, 1] as const;
      yield [anchor - at * boardSize, boardSize] as const;
    }
  }
}

type Search = {
  game: PlayableScrabble;
  lexicon: GameLexicon;
  seat: number;
  level: ScrabbleBotLevel;
};

/**
 * Looks for the bot's play, one word after another. It searches within bounds that make its strength: a better search would
 * make every level harder to beat.
 */
function* search({ game, lexicon, seat, level }: Search): Generator<undefined, ScrabblePlacement[] | null> {
  const { board, moves } = game;
  const rack = game.players[seat]?.rack ?? [];
  const anchors = Object.keys(board).map(Number).slice(0, mostAnchors);
  const likesTiles = level.maxLength >= 6;
  let checks = 0;
  let words = 0;
  let best: { placements: ScrabblePlacement[]; worth: number } | null = null;

  function consider(word: string): void {
    for (const [start, step] of startsOf(board, anchors, word)) {
      const placements = tilesFor(board, rack, word, start, step);
      if (!placements) continue;
      checks += 1;
      try {
        const { points, tiles_used } = validateScrabblePlay(board, rack, placements, lexicon);
        const worth = points + (likesTiles ? tiles_used : 0);
        if (!best || worth > best.worth) best = { placements, worth };
      } catch {
        // It touches other tiles in a way that spells nothing.
      }
    }
  }

  const chosen = () => best?.placements ?? null;
  const templates = yield* templatesOf(lexicon);
  for (const length of lengthsOf(level)) {
    const list = templates[length] ?? [];
    const start = (moves.length * 7919 + seat * 3343) % (list.length || 1);
    for (let taken = 0; taken < Math.min(list.length, mostOfLength); taken += 1) {
      if (checks >= level.maxChecks || words > mostWords) return chosen();
      words += 1;
      consider(list[(start + taken) % list.length] ?? '');
      if (best && level.id === 'elementary') return chosen();
      yield;
    }
  }
  return chosen();
}

/** The bot's play, or null when it finds none. */
export function chooseScrabbleBotPlay(
  game: PlayableScrabble,
  lexicon: GameLexicon,
  seat = game.turn,
  levelId = game.players[seat]?.level,
): ScrabblePlacement[] | null {
  const steps = search({ game, lexicon, seat, level: botLevelOf(levelId) });
  for (;;) {
    const { done, value } = steps.next();
    if (done) return value;
  }
}

/** The same play, found in slices between which the page can draw. */
export async function thinkOfScrabblePlay(
  game: PlayableScrabble,
  lexicon: GameLexicon,
): Promise<ScrabblePlacement[] | null> {
  const level = botLevelOf(game.players[game.turn]?.level);
  const steps = search({ game, lexicon, seat: game.turn, level });
  const breathe = breather();
  for (;;) {
    const { done, value } = steps.next();
    if (done) return value;
    await breathe();
  }
}

/** In milliseconds: nobody likes an opponent who has always known. */
export const botThinkingDelay = (random: () => number = Math.random) => 1000 + Math.floor(random() * 2001);
