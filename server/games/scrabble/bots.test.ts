/*
 * Lets bots of each level play a whole practice game and then checks how it ended. The words on
 * the board must be in the lexicon, no tile may be lost or doubled, and the board must be well
 * filled.
 */
import { expect, test } from 'vitest';
import { boardSize } from '../../../src/games/rules/scrabble/board.ts';
import { chooseScrabbleBotPlay, scrabbleBotLevels } from '../../../src/games/rules/scrabble/bots.ts';
import { applyScrabbleAction } from '../../../src/games/rules/scrabble/game.ts';
import { newScrabblePractice } from '../../../src/games/rules/scrabble/practice.ts';
import type { ScrabblePractice } from '../../../src/games/rules/scrabble/types.ts';
import { luck } from '../../../src/games/rules/testLuck.ts';
import { lexicon } from './words.ts';

const places = Array.from({ length: boardSize }, (_, place) => place);

/** Whatever stands together on the board, row by row and column by column. */
function wordsOn({ board }: ScrabblePractice): string[] {
  // The first line of each pair is a row, the second a column, as the two indexes change places.
  // Empty squares become spaces, so 'CAT  A' splits into 'CAT', '' and 'A', and the filter keeps
  // just 'CAT'.
  const lines = places.flatMap((line) => [
    places.map((place) => board[line * boardSize + place]?.letter ?? ' '),
    places.map((place) => board[place * boardSize + line]?.letter ?? ' '),
  ]);
  return lines.flatMap((line) => line.join('').split(' ')).filter((word) => word.length > 1);
}

test.each(scrabbleBotLevels.map(({ id }) => id))('%s bots play a game to its end', (level) => {
  const random = luck(5);
  let game = newScrabblePractice('1', 'now', 'Ana', [level, level], [], random);
  while (game.status === 'active') {
    // The choice is made for whoever has the turn, so Ana's seat is played by the same level as
    // the others. Without a placement the seat passes.
    const placement = chooseScrabbleBotPlay(game, lexicon(), game.turn, level);
    const action = placement ? ({ type: 'play', placement } as const) : ({ type: 'pass' } as const);
    game = applyScrabbleAction(game, action, lexicon(), { time: 'now', random });
  }
  expect(wordsOn(game).filter((word) => !lexicon().has(word))).toEqual([]);
  const held = game.players.flatMap(({ rack = [] }) => rack);
  // Board, bag and racks together must hold the full set of 100 tiles.
  expect(Object.keys(game.board).length + game.bag.length + held.length).toBe(100);
  expect(Object.keys(game.board).length).toBeGreaterThan(30);
});
