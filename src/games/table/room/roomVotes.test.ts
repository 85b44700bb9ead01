/*
 * Runs `roomVotes` over a table of room states, each given as its difference from a quiet room, at
 * one fixed moment. Nothing depends on the real clock, so the countdowns can be compared as text.
 */
import { expect, test } from 'vitest';
import { type ReceivedControl, roomVotes } from './roomVotes';

const now = Date.parse('2026-10-05T08:00:00Z');
const at = (seconds: number) => new Date(now + seconds * 1000).toISOString();
/**
 * Has no `server_now`, so the clocks' difference is 0 unless a case brings one.
 */
const quiet: ReceivedControl = {
  receivedAt: now,
  my_side: 0,
  open_seats: 0,
  fill_votes: 1,
  fill_required: 2,
  my_fill_vote: false,
  can_vote_idle: false,
  idle_votes: 0,
  idle_required: 1,
  my_idle_vote: false,
  target_name: 'Ben',
  warning_for_me: false,
};
const seats = (title: string, line: string, mayVote: boolean) => ({ seats: { title, line, mayVote } });
/**
 * Due at this very moment: zero seconds left already opens the vote.
 */
const idle = { can_vote_idle: true, idle_available_at: at(0) };
const asked = { title: 'Ben has not moved for five minutes' };

// For the device that is behind, the server's clock is 300 seconds ahead, so 367 − 300 = 67
// seconds are left, shown as 1:07.
test.each<[string, Partial<ReceivedControl>, object]>([
  ['nothing to vote on', {}, { seats: false, idle: false, flag: false, warning: null }],
  [
    'one seat, too early',
    { open_seats: 1, fill_available_at: at(30) },
    seats('1 empty seat', 'Vote to fill with bots in 0:30', false),
  ],
  ['two seats', { open_seats: 2 }, seats('2 empty seats', 'Fill with bots · 1/2 human votes', true)],
  ['a spectator', { open_seats: 2, my_side: null }, { seats: false }],
  [
    'a device five minutes behind',
    { open_seats: 1, server_now: at(300), fill_available_at: at(367) },
    seats('1 empty seat', 'Vote to fill with bots in 1:07', false),
  ],
  ['a player who rests', idle, { idle: asked }],
  ['one whose time isn’t known', { can_vote_idle: true }, { idle: false }],
  [
    'a flag',
    { ...idle, deadline: at(247) },
    { idle: false, flag: expect.stringContaining('Ben has 4:07 to respond') },
  ],
  [
    'a flag on the viewer',
    { deadline: at(5), warning_for_me: true },
    { flag: false, warning: { left: '0:05', mayAnswer: true } },
  ],
  [
    'an answer too late',
    { deadline: at(-1), warning_for_me: true },
    { warning: { left: '0:00', mayAnswer: false } },
  ],
])('%s', (_, state, expected) => {
  // `toMatchObject` compares only the fields that a case names.
  expect(roomVotes({ ...quiet, ...state }, now)).toMatchObject(expected);
});
