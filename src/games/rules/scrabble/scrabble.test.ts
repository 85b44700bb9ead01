/*
 * These tests check the Scrabble rules without a page or a server: scoring and refusing plays,
 * taking turns up to a game's end, reading moves, levels, practice games and bots. Small builders
 * feed them: `lay` turns a word into placements, `boardWith` turns placements into a board,
 * `gameOf` sets up a table, and `act` sends actions through the rules one after another. The word
 * list and the `cat` board are shared, so no test may change them. Expected points are worked out
 * by hand from the tile values.
 */
import { expect, test } from 'vitest';
import { bonusCounts, type ScrabbleBoard } from './board.ts';
import { chooseScrabbleBotPlay } from './bots.ts';
import { applyScrabbleAction, type ScrabbleAction } from './game.ts';
import { badgeMilestones, scrabbleBoardStyle, scrabbleLevelFromXp } from './levels.ts';
import { lastWordCells, moveWordList } from './moves.ts';
import {
  previewScrabbleWords,
  type ScrabblePlacement,
  validateScrabblePlay,
  wordsThroughSquare,
} from './play.ts';
import { boardFromMoves, newScrabblePractice } from './practice.ts';
import { scrabbleTileValues, shuffledBag } from './tiles.ts';
import type { PlayableScrabble } from './types.ts';

/**
 * CATT and CATSO must stay out of this list: one test expects the first to be refused, another
 * expects the second to be marked as not valid.
 */
const lexicon = new Set([
  'CLASS',
  'CAT',
  'AT',
  'TA',
  'AS',
  'CATS',
  'SO',
  'TO',
  'EAT',
  'QI',
  'OATH',
  'IN',
  'IT',
]);
/**
 * Squares are numbered from 0 along the rows, 15 to a row, so the centre at row 7, column 7 is 7 ×
 * 15 + 7 = 112.
 */
const square = (row: number, column: number) => row * 15 + column;

/** Lays a word, one tile a letter; a letter in lower case is a blank. */
function lay(word: string, row: number, column: number, step: 1 | 15 = 1): ScrabblePlacement[] {
  // A step of 1 runs along the row and a step of 15 goes down the column. Nothing stops at the
  // edge, so the caller must choose a start that leaves room for the word.
  return [...word].map((sign, at) => {
    const letter = sign.toUpperCase();
    // A small letter differs from its capital and so becomes '?', while `letter` keeps what it
    // stands for: 'cAT' gives a blank as C, then a real A and T.
    return { index: square(row, column) + at * step, tile: sign === letter ? letter : '?', letter };
  });
}

function boardWith(...words: ScrabblePlacement[][]): ScrabbleBoard {
  // The value goes by the tile and not by the letter shown, so a blank lies on the board with 0
  // points. If two words share a square, the later one wins.
  const cells = words
    .flat()
    .map(({ index, tile, letter = tile }) => [
      index,
      { letter, value: scrabbleTileValues[tile] ?? 0, blank: tile === '?' },
    ]);
  return Object.fromEntries(cells);
}

/**
 * Without a rack of its own, a case holds exactly the tiles it lays, so it can't fail for a
 * missing tile by accident.
 */
const play = (board: ScrabbleBoard, placements: ScrabblePlacement[], rack?: string) =>
  validateScrabblePlay(
    board,
    [...(rack ?? placements.map(({ tile }) => tile).join(''))],
    placements,
    lexicon,
  );

/**
 * C, A and T lie on squares 112, 113 and 114, with the C on the centre.
 */
const cat = boardWith(lay('CAT', 7, 7));

// CLASS is worth 3 + 1 + 1 + 1 + 1 = 7, and the centre doubles it to 14. CATS scores a plain 6
// when only the S is new, but 12 when the C is laid on the centre in the same play. A T on the
// centre that closes two words doubles both: 2 × 2 + 2 × 2 = 8.
test.each<[string, ScrabbleBoard, ScrabblePlacement[], number, string[]]>([
  ['the first word, doubled by the centre', {}, lay('CLASS', 7, 5), 14, ['CLASS']],
  ['a blank, which scores nothing', {}, lay('cAT', 7, 7), 4, ['CAT']],
  ['an old premium square, which counts no more', cat, lay('S', 7, 10), 6, ['CATS']],
  [
    'a tile that closes two words, the one below first',
    boardWith(lay('A', 6, 7), lay('A', 7, 6)),
    lay('T', 7, 7),
    8,
    ['AT', 'AT'],
  ],
  [
    'tiles at both ends of a word',
    boardWith(lay('AT', 7, 8)),
    [...lay('C', 7, 7), ...lay('S', 7, 10)],
    12,
    ['CATS'],
  ],
])('scores %s', (_, board, placements, points, words) => {
  const result = play(board, placements);
  expect([result.points, result.words.map(({ word }) => word)]).toEqual([points, words]);
});

// CLASSES needs a word list of its own. Its letters make 9, the centre doubles them to 18, and the
// fifty comes on top undoubled: 68.
test('seven tiles at once add fifty', () => {
  const word = new Set(['CLASSES']);
  expect(validateScrabblePlay({}, [...'CLASSES'], lay('CLASSES', 7, 4), word).points).toBe(2 * 9 + 50);
});

// Each row is meant to break one rule. The four invalid placements are two tiles on one square, a
// blank without a letter, an A that claims to be a B, and a tile on a taken square. AT in the
// corner appears twice, because an empty board and a board with a word give different messages.
test.each<[string, ScrabbleBoard, ScrabblePlacement[], string?]>([
  ['Place one to seven tiles.', {}, []],
  ['Invalid tile placement.', {}, [...lay('A', 7, 7), ...lay('T', 7, 7)]],
  ['Invalid tile placement.', {}, [{ index: 112, tile: '?' }]],
  ['Invalid tile placement.', {}, [{ index: 112, tile: 'A', letter: 'B' }]],
  ['Invalid tile placement.', cat, lay('A', 7, 7)],
  ['That tile is not on your rack.', {}, lay('AT', 7, 7), 'AX'],
  ['Tiles must be in one row or column.', {}, [...lay('A', 7, 7), ...lay('T', 8, 8)]],
  ['Tiles may not leave gaps in the word.', {}, [...lay('A', 7, 7), ...lay('T', 7, 9)]],
  ['The first word must cover the center square.', {}, lay('AT', 0, 0)],
  ['Your word must connect to the board.', cat, lay('AT', 0, 0)],
  ['A play must form a word of at least two letters.', {}, lay('A', 7, 7)],
  ['CATT is not in the game word list.', cat, lay('T', 7, 10)],
])('refuses: %s', (message, board, placements, rack) => {
  expect(() => play(board, placements, rack)).toThrow(message);
});

/**
 * One string is one rack, a character for each tile, and seat 0 begins. The bag is empty unless
 * given, which lets a player go out by laying the last tile.
 */
function gameOf(racks: string[], bag = '', board: ScrabbleBoard = {}): PlayableScrabble {
  const players = racks.map((rack, seat) => ({ name: `Player ${seat}`, score: 0, rack: [...rack] }));
  return { board, bag: [...bag], players, turn: 0, passes: 0, moves: [], status: 'active' };
}
/**
 * Each action gets the game that the one before it returned. An action names no seat, so the order
 * of the list decides who does what.
 */
const act = (game: PlayableScrabble, ...actions: ScrabbleAction[]) =>
  actions.reduce((now, action) => applyScrabbleAction(now, action, lexicon, { time: 'now' }), game);
const scores = ({ players }: PlayableScrabble) => players.map(({ score }) => score);
const pass: ScrabbleAction = { type: 'pass' };

// The S makes CATS for 6 and empties the rack while the bag is empty. Seat 0 then gains 10 for the
// Q and 2 for the two E's, and the holders lose the same amounts. The turn stays with seat 0's
// follower.
test('whoever goes out gets what the others hold', () => {
  const end = act(gameOf(['S', 'Q', 'EE'], '', cat), { type: 'play', placement: lay('S', 7, 10) });
  expect(end).toMatchObject({ status: 'finished', finish_reason: 'tiles_out', winner_seats: [0], turn: 1 });
  expect(scores(end)).toEqual([6 + 12, -10, -2]);
});

// With two players, two rounds are four passes. The exchange wipes out the first two, so three
// more leave the game active and the fourth ends it. The Q has gone for an E by then: both racks
// are worth 7, and the seats tie.
test('two rounds of passes in a row end the game; an exchange begins the count anew', () => {
  const start = gameOf(['QAAAAAA', 'AAAAAAA'], 'EEE');
  const swap: ScrabbleAction = { type: 'exchange', tiles: ['Q'] };
  const running = act(start, pass, pass, swap, pass, pass, pass);
  expect(running).toMatchObject({ status: 'active', passes: 3 });
  const end = act(running, pass);
  expect(end).toMatchObject({ status: 'finished', finish_reason: 'passes', winner_seats: [0, 1] });
  // Four tiles are asked of a bag of three. `start` is used again here, which works only as long
  // as applying an action leaves the given game as it was.
  expect(() => act(start, { type: 'exchange', tiles: [...'AAAA'] })).toThrow(
    'Not enough tiles remain in the bag.',
  );
  expect(() => act(start, { type: 'exchange', tiles: ['Z'] })).toThrow('Tile not on rack.');
  // The same tiles as before, whoever holds them now.
  const tiles = (game: PlayableScrabble) => [...game.bag, ...game.players.flatMap(({ rack }) => rack)].sort();
  // Both lists are sorted, because an exchange may move tiles about but must neither lose nor
  // invent one of the 17.
  expect(tiles(act(start, swap))).toEqual(tiles(start));
});

test('tells what stands on the board', () => {
  expect(shuffledBag()).toHaveLength(100);
  expect(bonusCounts({}).map(({ total }) => total)).toEqual([8, 16, 1, 12, 24]);
  expect(bonusCounts(cat)[2]).toMatchObject({ kind: 'START', available: 0 });
  // The S goes right under the A of CAT, so square (7, 8) belongs to CAT across and AS down.
  const crossed = { ...cat, ...boardWith(lay('S', 8, 8)) };
  expect(wordsThroughSquare(crossed, square(7, 8))).toEqual(['CAT', 'AS']);
  expect(wordsThroughSquare(crossed, 0)).toEqual([]);
  // A preview reports a wrong word instead of throwing. SO is in the list, but the whole run CATSO
  // is what counts.
  const draft = previewScrabbleWords(cat, lay('SO', 7, 10), lexicon);
  expect(draft.map(({ word, valid }) => [word, valid])).toEqual([['CATSO', false]]);
});

test('reads the words of a move, whatever the server sends of it', () => {
  // This is the form with texts: words parted by commas, and lists as JSON. The empty list of
  // scores leaves the points of both words null.
  const move = { words: 'CAT, AT', word_scores: '[]', placement: JSON.stringify(lay('C', 7, 7)) };
  expect(moveWordList(move)).toEqual([
    { word: 'CAT', points: null },
    { word: 'AT', points: null },
  ]);
  // Only the C was laid, yet the whole word is found from the board. If the board reads CAR there,
  // no cells come back.
  expect(lastWordCells(move, cat)).toEqual([112, 113, 114]);
  expect(lastWordCells(move, boardWith(lay('CAR', 7, 7)))).toEqual([]);
  expect(moveWordList({ words: '', word_scores: 'nonsense' })).toEqual([]);
  const moves = [{ ...move, type: 'play' as const, seat: 0, points: 0, tiles_used: 1, created_at: '' }];
  // Step 0 is the board before any move. Step 1 holds just the C, since only tiles laid by the
  // recorded moves are put down; the key is a text, as object keys are.
  expect([0, 1].map((step) => Object.keys(boardFromMoves(moves, step)))).toEqual([[], ['112']]);
});

// In these rows level n ends at 50 × n × (n + 1) XP: level 2 at 300, level 10 at 5,500. The rows
// with 99, 299 and 4,500 stand right at such borders. Level 1000 has no next one.
test.each([
  [0, 1, 'Curious Word Explorer', 100],
  [99, 1, 'Curious Word Explorer', 100],
  [299, 2, 'Keen Word Explorer', 300],
  [4_500, 10, 'Letter Scout', 5_500],
  [17_100, 19, 'Curious Letter Scout', 19_000],
  [495_000, 100, 'Scrabble Master', 505_000],
  [505_000, 101, 'Keen Scrabble Master · Rank 1', 515_100],
  [49_950_000, 1000, 'Scrabble Master · Rank 10', null],
])('%i XP', (xp, level, title, next_level_xp) => {
  expect(scrabbleLevelFromXp(xp)).toEqual({ xp, level, title, next_level_xp });
});

test('levels bring badges and boards', () => {
  // Badges come every ten levels, and at most the last four are listed: level 57 has dropped 10
  // and keeps 20 to 50.
  expect([9, 25, 57, 1000].map((level) => badgeMilestones(level))).toEqual([
    { reached: [], next: 10 },
    { reached: [10, 20], next: 30 },
    { reached: [20, 30, 40, 50], next: 60 },
    { reached: [970, 980, 990, 1000], next: null },
  ]);
  expect(scrabbleBoardStyle(40)).toMatchObject({ tile: 'oak', board: 'rosewood', nextTileLevel: 45 });
  // What isn't a number counts as level 1, and a level above 1000 as 1000.
  expect(scrabbleBoardStyle('many')).toEqual(scrabbleBoardStyle(1));
  expect(scrabbleBoardStyle(5000)).toEqual(scrabbleBoardStyle(1000));
});

test('practice has at most three bots, each with a full rack', () => {
  // The fourth level is cut off, and the unknown one falls back to junior high instead of failing.
  const game = newScrabblePractice('1', 'now', 'Ana', ['expert', 'unknown', 'college', 'elementary']);
  expect(game.players.map(({ name }) => name)).toEqual([
    'Ana',
    'Bot 1 · Expert',
    'Bot 2 · Junior high',
    'Bot 3 · College',
  ]);
  // Four racks of seven take 28 tiles, which leaves 72.
  expect(game.bag).toHaveLength(100 - 28);
  const ghost = { user_id: 4, name: 'Ben', bot_level: 'college' };
  // Ghosts are matched to bots by position. The first ghost plays at seat 1, because seat 0 is the
  // person's.
  expect(newScrabblePractice('1', 'now', 'Ana', ['college'], [ghost]).players[1]).toMatchObject({
    name: 'Ghost of Ben',
    ghost_user_id: 4,
  });
});

test('a bot takes a blank for what it lacks, and passes when nothing fits', () => {
  const words = new Set(['EAT']);
  // The bot sits at seat 1, and EAT is the only word it knows. With A?T the blank becomes the E
  // and the word starts on the centre; AXT has nothing to stand for an E, so the answer is null.
  const botPlay = (rack: string) => chooseScrabbleBotPlay(gameOf(['', rack]), words, 1, 'junior_high');
  expect(botPlay('A?T')).toEqual([
    { index: 112, tile: '?', letter: 'E' },
    { index: 113, tile: 'A', letter: 'A' },
    { index: 114, tile: 'T', letter: 'T' },
  ]);
  expect(botPlay('AXT')).toBeNull();
});
