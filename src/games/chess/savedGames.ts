import { nowIso } from '@/app/dates/clock';
import { pageStorage, readJson, removeStorageSafely, writeStorageSafely } from '@/app/storage';
import type { ChessPracticeGame, SavedChessGame } from './practice';

/** Practice games on this device. It may be a shared one: each belongs to the account that played it. */

const soloKey = 'nimbra:chess:solo:v1';
const historyKey = 'nimbra:chess:practice-history:v1';
const mostOfOnePlayer = 50;
/** A few hundred would fill the storage that all pages of a shared computer have. */
const mostOnDevice = 100;

export type SavedGame = SavedChessGame & {
  owner_user_id?: number;
  date: string;
  updated_at: string;
  finished_at: string | null;
};

const isSaved = (entry: Partial<SavedGame> | null): entry is SavedGame =>
  Boolean(entry?.id && Array.isArray(entry.moves));

export const chessPracticeHistory = {
  read(storage: Storage | null): SavedGame[] {
    const stored = readJson<unknown>(storage, historyKey);
    return Array.isArray(stored) ? stored.filter(isSaved) : [];
  },

  /** A game enters with its first move, or when it ends without one. */
  upsert(
    list: SavedGame[],
    game: ChessPracticeGame & { owner_user_id?: number },
    now = nowIso(),
  ): SavedGame[] {
    if (!game.local || (game.moves.length === 0 && game.status !== 'finished')) return list;
    const former = list.find(({ id }) => id === game.id);
    const saved: SavedGame = {
      ...game,
      level: game.bot_level,
      date: former?.date ?? now,
      updated_at: now,
      finished_at: game.status === 'finished' ? (former?.finished_at ?? now) : null,
    };
    let own = 0;
    return [saved, ...list.filter(({ id }) => id !== game.id)]
      .filter(({ owner_user_id }) => {
        if (owner_user_id !== saved.owner_user_id) return true;
        own += 1;
        return own <= mostOfOnePlayer;
      })
      .slice(0, mostOnDevice);
  },
};

export const ownGames = (list: SavedGame[], userId: number) =>
  list.filter(({ owner_user_id }) => Number(owner_user_id) === Number(userId));

type SoloGame = ChessPracticeGame & { owner_user_id?: number };

export const chessSoloStore = {
  read(userId: number): ChessPracticeGame | null {
    const stored = readJson<SoloGame>(pageStorage('local'), soloKey);
    return stored && isSaved(stored as SavedGame) && Number(stored.owner_user_id) === Number(userId)
      ? stored
      : null;
  },
  /** Answers whether the device took it. */
  write: (game: ChessPracticeGame, userId: number) =>
    writeStorageSafely(pageStorage('local'), soloKey, JSON.stringify({ ...game, owner_user_id: userId })),
  remove: () => removeStorageSafely(pageStorage('local'), soloKey),
};

/** Brings the history up to date. Answers null when the device refuses it. */
export function keepInHistory(game: ChessPracticeGame, userId: number): SavedGame[] | null {
  const storage = pageStorage('local');
  const owned = { ...game, owner_user_id: userId };
  const history = chessPracticeHistory.upsert(chessPracticeHistory.read(storage), owned);
  return writeStorageSafely(storage, historyKey, JSON.stringify(history)) ? history : null;
}
