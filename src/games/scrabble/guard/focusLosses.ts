/*
 * Records each time the player leaves a running game, and warns until the fourth switch forfeits
 * it. A practice game is counted and ended right here. For an online match each switch becomes an
 * event with its own id, stored on the device before it is sent and removed only after the server
 * has answered. Whatever stays behind is sent again when the player returns or the game is next
 * guarded.
 */
import { nowIso } from '@/app/dates/clock';
import { pageStorage, readJson, removeStorageSafely, writeStorageSafely } from '@/app/storage';
import { newUuid } from '@/app/uuid';
import { bestSeats } from '../../rules/scrabble/game';
import type { ScrabbleMatch, ScrabblePractice } from '../../rules/scrabble/types';
import { getScrabbleMatch, writeScrabble } from '../api';
import type { Scrabble } from '../scrabbleStore';
import { isPractice, playerAt } from '../state';

/**
 * The switch that forfeits; the three before it only warn.
 */
const most = 4;

export function focusWarning(count: number): string {
  if (count >= most) return 'Fourth tab or app switch: you forfeited this match.';
  // After the first switch 4 - 1 - 1 = 2 are left, after the third none.
  const left = most - 1 - count;
  return `Warning ${count} of 3: leaving this game was recorded. ${left} allowed switch${left === 1 ? '' : 'es'} remain; the next switch after three forfeits the match.`;
}

/** The practice game after one more switch; the fourth ends it for the best of the bots. */
export function withFocusLoss(game: ScrabblePractice): ScrabblePractice {
  // In a practice game the player has seat 0 and the bots follow.
  const [player, ...bots] = game.players;
  if (!player) return game;
  const focus_losses = Math.min(most, (player.focus_losses ?? 0) + 1);
  const counted: ScrabblePractice = { ...game, players: [{ ...player, focus_losses }, ...bots] };
  // The best seats are sought among the bots alone, so their places start at 0 and need one added:
  // with bots at 12 and 30 points, place 1 becomes seat 2.
  if (focus_losses < most) return counted;
  return {
    ...counted,
    status: 'finished',
    finish_reason: 'focus_forfeit',
    finished_at: nowIso(),
    winner_seats: bestSeats(bots).map((place) => place + 1),
  };
}

const keyOf = (match: number) => `nimbra:scrabble:focus-pending:${match}`;

/** Losses that the server has not confirmed, oldest first. */
function pendingLosses(match: number): string[] {
  // Storage can hold anything, so whatever isn't a list counts as no losses.
  const stored = readJson<unknown>(pageStorage('local'), keyOf(match));
  return Array.isArray(stored) ? stored.map(String) : [];
}

function keepPending(match: number, events: string[]): void {
  if (events.length === 0) removeStorageSafely(pageStorage('local'), keyOf(match));
  else writeStorageSafely(pageStorage('local'), keyOf(match), JSON.stringify(events));
}

/** Each is sent until it is answered; the server counts it once. */
async function sendLosses(scrabble: Scrabble, match: number): Promise<void> {
  // One after another: the first failure ends the loop and leaves that event and the later ones
  // stored.
  for (const event_id of pendingLosses(match)) {
    const game = await writeScrabble<ScrabbleMatch>(`${match}/focus-loss`, { event_id });
    // The list is read afresh, since another switch may have been stored during the request;
    // writing back the old list would lose it.
    keepPending(
      match,
      pendingLosses(match).filter((event) => event !== event_id),
    );
    scrabble.update(game);
    const count = playerAt(game, game.seat ?? -1)?.focus_losses ?? 0;
    // The player may have opened another game meanwhile, which this warning doesn't concern.
    if (scrabble.get().game?.id === match) scrabble.set({ notice: focusWarning(count) });
  }
}

/** What an earlier visit could not send: closing the page offline doesn't take a switch back. */
export function sendLeftLosses(scrabble: Scrabble): void {
  const { game } = scrabble.get();
  if (game && !isPractice(game)) void sendLosses(scrabble, game.id).catch(() => undefined);
}

/** The player has gone elsewhere. */
export function countFocusLoss(scrabble: Scrabble): void {
  const { game } = scrabble.get();
  if (game?.status !== 'active') return;
  if (isPractice(game)) {
    const next = withFocusLoss(game);
    scrabble.set({ game: next, notice: focusWarning(next.players[0]?.focus_losses ?? 0) });
    return;
  }
  // Stored before it is sent, so that a lost connection or a closed page can't drop it.
  keepPending(game.id, [...pendingLosses(game.id), newUuid()]);
  // What fails now is sent when the player is back.
  void sendLosses(scrabble, game.id).catch(() => undefined);
}

export async function reportBack(scrabble: Scrabble): Promise<void> {
  const { game } = scrabble.get();
  if (!game || isPractice(game)) return;
  // With nothing left to send, the match is fetched for what happened meanwhile, and a failure is
  // passed over. Otherwise the replies to the losses bring the match up to date.
  if (pendingLosses(game.id).length === 0) {
    const news = await getScrabbleMatch(game.id).catch(() => null);
    if (news) scrabble.update(news);
    return;
  }
  try {
    await sendLosses(scrabble, game.id);
  } catch {
    scrabble.set({ error: 'Could not record the screen switch. Reconnect to continue.' });
  }
}
