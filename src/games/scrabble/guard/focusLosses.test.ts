/*
 * Checks the counting of screen switches without a store or server: how they add up in a practice
 * game, who wins at the limit and what each warning says.
 */
import { expect, test } from 'vitest';
import { newScrabblePractice } from '../../rules/scrabble/practice';
import { focusWarning, withFocusLoss } from './focusLosses';

test('the fourth switch away ends a practice game for the best of the bots', () => {
  const start = newScrabblePractice('1', 'now', 'Ana', ['expert', 'college']);
  // The player leads with 50 on purpose: a forfeit must pass over that score. Of the bots, 30
  // beats 12, so seat 2 wins.
  const scores = [50, 12, 30];
  const game = {
    ...start,
    players: start.players.map((player, seat) => ({ ...player, score: scores[seat] ?? 0 })),
  };
  const third = withFocusLoss(withFocusLoss(withFocusLoss(game)));
  expect(third).toMatchObject({ status: 'active', players: [{ focus_losses: 3 }, {}, {}] });
  expect(withFocusLoss(third)).toMatchObject({
    status: 'finished',
    finish_reason: 'focus_forfeit',
    winner_seats: [2],
  });
  expect(
    [1, 2, 3, 4].map(focusWarning).map((text) => /\d allowed switch(es)? |forfeited/.exec(text)?.[0]),
  ).toEqual(['2 allowed switches ', '1 allowed switch ', '0 allowed switches ', 'forfeited']);
});
