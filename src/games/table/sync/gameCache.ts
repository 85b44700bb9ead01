import { now } from '@/app/dates/clock';
import { gameBoardPrefix } from '@/app/session/gameBoards';
import { pageStorage, readJson, removeStorageSafely, writeStorageSafely } from '@/app/storage';
import { newUuid } from '@/app/uuid';
import type { OnlineGame } from '../types';

/** What a page asks of the server: `san` for a chess move, else `action` with its fields. */
export type ActionFields = {
  action?: string;
  from?: unknown;
  to?: unknown;
  san?: string;
  [field: string]: unknown;
};

/** The one action that the server has not confirmed yet. */
export type PendingGameAction<Game extends OnlineGame = OnlineGame> = {
  gameId: number;
  /** The board before it; null once that has left the device at a sign-out. */
  before: Game | null;
  data: ActionFields & { version: number; request_id: string };
};

/** What the device keeps of one game. */
export type GameCacheEntry<Game extends OnlineGame = OnlineGame> = {
  schema: 1;
  savedAt: number;
  game: Game | null;
  pending: PendingGameAction<Game> | null;
};

const longestKept = 7 * 24 * 60 * 60 * 1000;

export const newGameRequestId = newUuid;

/** `ownerKey` is the kind of game and the user: `dama:12`. */
export const gameCacheKey = (ownerKey: string, gameId: number) => `${gameBoardPrefix}${ownerKey}:${gameId}`;

const isFresh = (entry: GameCacheEntry | null) =>
  entry?.schema === 1 && now().getTime() - entry.savedAt < longestKept;

export function readGameCache<Game extends OnlineGame>(
  ownerKey: string,
  gameId: number,
): GameCacheEntry<Game> | null {
  const entry = readJson<GameCacheEntry<Game>>(pageStorage('local'), gameCacheKey(ownerKey, gameId));
  if (!entry || !isFresh(entry)) return null;
  const id = entry.game?.id ?? entry.pending?.gameId;
  return Number(id) === Number(gameId) ? entry : null;
}

/** The boards of all former moves would fill the device within a few matches; the server sends them again. */
function withoutReplay<Game extends OnlineGame>(game: Game): Game {
  return 'state' in game ? { ...game, state: { ...game.state, replay: [] } } : game;
}

export function writeGameCache<Game extends OnlineGame>(
  ownerKey: string,
  game: Game,
  pending: PendingGameAction<Game> | null = null,
): boolean {
  if (!ownerKey || !game.id) return false;
  const entry: GameCacheEntry<Game> = {
    schema: 1,
    savedAt: now().getTime(),
    game: withoutReplay(game),
    pending: pending && { ...pending, before: pending.before && withoutReplay(pending.before) },
  };
  return writeStorageSafely(pageStorage('local'), gameCacheKey(ownerKey, game.id), JSON.stringify(entry));
}

/** A board that the page has at hand needn't be waited for. What was done on it and not sent yet stays. */
export function keepOpenedBoard<Game extends OnlineGame>(ownerKey: string, game: Game): void {
  if (!readGameCache(ownerKey, game.id)?.pending) writeGameCache(ownerKey, game);
}

export function removeGameCache(ownerKey: string, gameId: number): void {
  removeStorageSafely(pageStorage('local'), gameCacheKey(ownerKey, gameId));
}

/** The games in which this player has done something that never reached the server. */
export function gamesWithUnsentAction(ownerKey: string): number[] {
  const start = `${gameBoardPrefix}${ownerKey}:`;
  return Object.keys(pageStorage('local') ?? {})
    .filter((key) => key.startsWith(start))
    .map((key) => Number(key.slice(start.length)))
    .filter((id) => readGameCache(ownerKey, id)?.pending);
}

export function removeOutdatedBoards(): void {
  const storage = pageStorage('local');
  for (const key of Object.keys(storage ?? {})) {
    if (key.startsWith(gameBoardPrefix) && !isFresh(readJson(storage, key)))
      removeStorageSafely(storage, key);
  }
}
