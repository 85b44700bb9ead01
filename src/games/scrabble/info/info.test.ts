/*
 * Checks the result texts, the clock format and the unread count. In the table the expected text
 * is also the name of the test, and each game states only what differs from a plain finished one.
 */
import { expect, test } from 'vitest';
import { countUnreadMessages } from './chatMarks';
import { type EndedGame, scrabbleResultText } from './resultText';
import { formatClock } from './times';

/**
 * Names follow the position, so P1 is the second score given.
 */
const players = (...scores: number[]) => scores.map((score, seat) => ({ name: `P${seat}`, score }));

// The tied teams read "B & A" because the order follows the winner seats 1 and 0. Scores of 10, 9,
// 0 and 9 make Team B win by 9 + 9 = 18 to 10 + 0 = 10. In the forfeit case P1 has 9 points but
// four focus losses, so P0 wins with 1.
test.each<[string, Partial<EndedGame>]>([
  ['', { status: 'active' }],
  ['Practice ended', { finish_reason: 'practice_ended' }],
  ['Game ended without a winner', { finish_reason: 'abandoned', winner_seats: [0] }],
  ['Winner: Team A', { play_mode: 'team', winner_seats: [0, 2] }],
  ['Tied teams B & A', { play_mode: 'team', winner_seats: [1, 0] }],
  ['Winner: Team B', { play_mode: 'team', players: players(10, 9, 0, 9) }],
  ['Winner: P1', { players: players(3, 5) }],
  ['Tied winners: P0, P1', { players: players(5, 5) }],
  ['Winner: Ana', { winner_seats: [0], winner_names: ['Ana'], players: players(1, 9) }],
  [
    'Winner: P0',
    {
      finish_reason: 'focus_forfeit',
      players: [
        { name: 'P0', score: 1 },
        { name: 'P1', score: 9, focus_losses: 4 },
      ],
    },
  ],
  ['Game ended without a winner', { players: [{ name: 'P0', score: 1, resigned: true }] }],
])('%s', (text, game) => {
  // The game is spread last, so the first row can replace 'finished' with 'active'.
  expect(scrabbleResultText({ status: 'finished', ...game })).toBe(text);
});

test('clocks and unread messages', () => {
  expect([0, 75, 3600, 3725].map(formatClock)).toEqual(['00:00', '01:15', '1:00:00', '1:02:05']);
  const messages = [
    { id: 3, user_id: 1 },
    { id: 4, user_id: 2 },
    { id: 5, user_id: 1 },
  ];
  // User 2 has read up to 3 and wrote 4, which leaves only message 5.
  expect(countUnreadMessages(messages, 2, 3)).toBe(1);
});
