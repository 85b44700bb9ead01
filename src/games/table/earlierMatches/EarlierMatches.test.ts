/*
 * Checks row by row which buttons a viewer gets, from waiting for a challenger to opening the
 * game. `open` has neither challenger nor game, and each row overrides only what its case needs,
 * so user 1 is the host throughout.
 */
import { expect, test } from 'vitest';
import { offersOf } from './EarlierMatches';

const open = {
  id: 1,
  name: 'Foundation Day',
  status: 'registration',
  host_id: 1,
  challenger_id: null,
  champion_id: null,
  game_id: null,
};
test.each([
  ['the host waits for somebody', open, 1, []],
  ['anyone else registers', open, 2, ['Register']],
  ['the host starts', { ...open, challenger_id: 2 }, 1, ['Start match']],
  ['the challenger waits', { ...open, challenger_id: 2 }, 2, []],
  ['both open it', { ...open, status: 'active', challenger_id: 2, game_id: 9 }, 2, ['Open match']],
  ['others don’t', { ...open, status: 'active', challenger_id: 2, game_id: 9 }, 3, []],
])('%s', (_, match, user, labels) => {
  expect(offersOf(match, user).map(({ label }) => label)).toEqual(labels);
});
