/*
 * Sends the action that ends a turn, by one path for plays, exchanges and passes. The small
 * exported functions read the draft or the exchange from the store and build the action; submit
 * then applies it on the spot in a practice game or posts it for an online one.
 */
import { nowIso } from '@/app/dates/clock';
import { applyScrabbleAction, type ScrabbleAction } from '../../rules/scrabble/game';
import { actInScrabble } from '../api';
import { refreshScrabbleLobby } from '../lobbyData';
import { countWordAchievements } from '../play/achievements';
import type { Scrabble } from '../scrabbleStore';
import { isPractice, myRack } from '../state';

/** Ends the turn. What is refused leaves the tiles where they are. */
async function submit(scrabble: Scrabble, action: ScrabbleAction): Promise<void> {
  await scrabble.write(async () => {
    const { game, lexicon, userId } = scrabble.get();
    if (!game) return;
    if (isPractice(game)) {
      if (!lexicon) return;
      const next = applyScrabbleAction(game, action, lexicon, { time: nowIso() });
      // The turn is read from the game before the action, so this counts plays of seat 0 and not
      // those of the bot. The new move is at the front of next.moves.
      if (action.type === 'play' && game.turn === 0) countWordAchievements(userId, next.moves[0]);
      scrabble.set({ game: next });
    } else {
      const moves = game.moves.length;
      const request =
        action.type === 'play'
          ? { ...action, placement: [...action.placement], moves }
          : action.type === 'exchange'
            ? { ...action, tiles: [...action.tiles], moves }
            : { ...action, moves };
      scrabble.update(await actInScrabble(game.id, request));
      void refreshScrabbleLobby(scrabble);
    }
    // Reached only when the action went through: a throw above skips it, and so do the early
    // returns.
    scrabble.emptyHand();
  });
}

export const playDraft = (scrabble: Scrabble) =>
  submit(scrabble, {
    type: 'play',
    placement: scrabble.get().draft.map(({ index, tile, letter }) => ({ index, tile, letter })),
  });

export function exchangeTiles(scrabble: Scrabble): Promise<void> {
  const { game, exchange } = scrabble.get();
  const rack = game ? myRack(game) : [];
  // The exchange holds rack places, but the action wants letters: with the rack C, T, ? the places
  // [2, 0] become ['?', 'C'].
  return submit(scrabble, { type: 'exchange', tiles: (exchange ?? []).map((place) => rack[place] ?? '') });
}

export const pass = (scrabble: Scrabble) => submit(scrabble, { type: 'pass' });
