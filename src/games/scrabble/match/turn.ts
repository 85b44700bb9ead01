/*
 * Answers questions about whose turn it is and what the player may do, for practice and online
 * games alike. The functions are pure and take only the part of the state they read, so they can
 * serve as store selectors. canAct is the strict test for laying tiles and ending a turn, built on
 * hasLeft and onlineOf.
 */
import { isPractice, mySeat, playerAt, type ScrabbleState } from '../state';

/** What an online game tells beside the rules. */
export const onlineOf = ({ game }: Pick<ScrabbleState, 'game'>) => (game && !isPractice(game) ? game : null);

export function hasLeft({ game }: Pick<ScrabbleState, 'game'>): boolean {
  const own = game && playerAt(game, mySeat(game));
  return Boolean(own?.resigned || own?.resigned_at);
}

/** The player may lay tiles and end the turn. */
export function canAct(state: Pick<ScrabbleState, 'game' | 'isReviewing'>): boolean {
  const { game } = state;
  // Without a game the status is undefined, so this line also turns away null.
  if (game?.status !== 'active' || game.pause || state.isReviewing || hasLeft(state)) return false;
  return !onlineOf(state)?.resignation_vote && game.turn === mySeat(game);
}

/** The rack can be ordered at any time. */
export const isRackUsable = (state: Pick<ScrabbleState, 'game'>): boolean =>
  state.game?.status === 'active' && !hasLeft(state);

export const bagCount = ({ game }: Pick<ScrabbleState, 'game'>): number =>
  game === null ? 0 : isPractice(game) ? game.bag.length : game.bag_count;

export const botThinks = 'Bot is thinking';

/**
 * The order matters: waiting, finished, a vote and a review are told before the turn, which would
 * otherwise hide them.
 */
export function statusLine(state: ScrabbleState): string {
  const { game } = state;
  if (!game) return '';
  if (game.status === 'waiting') return 'Waiting for players';
  if (game.status === 'finished') return 'Game finished';
  if (onlineOf(state)?.resignation_vote) return 'Vote on a resignation';
  if (state.isReviewing) return 'Reviewing the last play…';
  if (canAct(state)) return 'Your turn';
  if (isPractice(game) && game.turn > 0) return botThinks;
  return `${game.players[game.turn]?.name ?? 'Player'}’s turn`;
}

export function modeLine(state: Pick<ScrabbleState, 'game'>): string {
  const online = onlineOf(state);
  if (!online) return 'Offline solo · Classic';
  // Team play is named before any time limit. Code ABCDEF, played individually with no limit,
  // gives 'Online room ABCDEF · Classic'.
  const { code, play_mode, turn_minutes } = online;
  const mode =
    play_mode === 'team' ? '2 vs 2 teams' : turn_minutes ? `${turn_minutes} minute timed` : 'Classic';
  return `Online room ${code} · ${mode}`;
}
