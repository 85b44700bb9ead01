/*
 * Checks the draft functions against a real store, without drawing any component. Each test opens
 * its own store with the same small match, in which it is the turn of seat 0, so that canAct lets
 * tiles be laid. The laid helper reduces the draft to strings such as C111, letter and square, and
 * reads the store anew on each call.
 */
import { expect, test } from 'vitest';
import type { ScrabbleMatch } from '../../rules/scrabble/types';
import { createScrabble } from '../scrabbleStore';
import { layTile, moveTile, tapRackTile, tapSquare } from './draft';

const tile = (letter: string) => ({ letter, value: 1, blank: false });

const match: ScrabbleMatch = {
  id: 1,
  code: 'ABCDEF',
  board: { 112: tile('A') },
  bag_count: 20,
  rack: ['C', 'T', '?'],
  seat: 0,
  turn: 0,
  players: [
    { name: 'Ana', score: 0 },
    { name: 'Ben', score: 0 },
  ],
  moves: [],
  status: 'active',
  play_mode: 'individual',
  turn_minutes: null,
  max_players: 2,
};

function table() {
  const scrabble = createScrabble(1, 'Ana', 'play');
  scrabble.open(match);
  const laid = () => scrabble.get().draft.map(({ letter, index }) => `${letter}${index}`);
  return { scrabble, laid };
}

test('tiles are laid, change places, and return to the rack', () => {
  const { scrabble, laid } = table();
  tapRackTile(scrabble, 0);
  tapSquare(scrabble, 111);
  layTile(scrabble, 1, 113);
  // Square 112 holds the A of the board, so this call changes nothing and the T stays on 113.
  layTile(scrabble, 1, 112);
  expect(laid()).toEqual(['C111', 'T113']);
  // Square 113 is taken by the T of the same draft, so the two tiles swap squares.
  moveTile(scrabble, 111, 113);
  expect(laid()).toEqual(['C113', 'T111']);
  layTile(scrabble, 2, 114);
  expect(scrabble.get()).toMatchObject({ blank: { index: 114, rack_index: 2 }, draft: [{}, {}] });
  tapSquare(scrabble, 113);
  expect(laid()).toEqual(['T111']);
});

test('news of the match keeps the laid tiles as long as they can lie there', () => {
  const { scrabble, laid } = table();
  layTile(scrabble, 0, 111);
  layTile(scrabble, 1, 113);
  // The S now covers 113, so the T has to go. The C stays although the turn has passed on.
  scrabble.update({ ...match, turn: 1, board: { ...match.board, 113: tile('S') } });
  expect(laid()).toEqual(['C111']);
  // The reply to the play was lost, but it was played: other tiles have come.
  scrabble.update({ ...match, rack: ['?', 'E', 'E'] });
  expect(laid()).toEqual([]);
});
