/*
 * Describes the data of dama and damath and sends the requests that list, open and join games or
 * read statistics. Both kinds share the same types, with the damath parts of a move optional. Each
 * request derives its address from the kind, awaits apiClient and passes the reply through
 * unwrapResponseData, so callers receive the bare data.
 */
import { apiClient } from '@/app/http/apiClient';
import { unwrapResponseData } from '@/app/http/reply';
import type { GameLevelProfile } from '../api';
import type { DamathSign, NumberSet } from '../rules/dama/board';
import type { ListedMatch } from '../table/api';
import type { FirstPlayer } from '../table/firstPlayer';
import type { BoardGame, BoardMove, BoardPiece, BoardState } from '../table/types';

export type DamaKind = 'dama' | 'damath';
/**
 * The texts test `operation` before they print `points`, so a scored move needs both fields.
 */
export type DamaMove = BoardMove & {
  /** Damath; what the player has just moved has no number until the server answers. */
  value?: number;
  captured?: boolean;
  operation?: DamathSign;
  points?: number;
};
type DamaState = BoardState<BoardPiece, DamaMove> & {
  /**
   * Indexed by side: scores[0] belongs to side 0 and scores[1] to side 1.
   */
  scores: [number, number];
  /** When the match clock of damath began. */
  started_at: string | null;
};
export type DamaGame = BoardGame<DamaState> & {
  /** What the side to move may do. */
  legal: { from: number; to: number }[];
};
export type DamaStats = {
  my_profile: GameLevelProfile;
  top: { user_id: number; name: string; wins: number; xp: number }[];
  can_admin: boolean;
};
/**
 * The level is optional because a room for two players is opened without one.
 */
export type DamaRoom = {
  bot: boolean;
  bot_level?: string;
  variant: NumberSet;
  first_player: FirstPlayer;
};

/**
 * The kind doubles as the path segment: damath gives /games/damath, and from it
 * /games/damath/stats and /games/damath/join.
 */
const pathOf = (kind: DamaKind) => `/games/${kind}`;

/**
 * The signal comes from the polling or loading hook and lets it abort a request that is no longer
 * wanted.
 */
export const listDama = async (kind: DamaKind, signal?: AbortSignal) =>
  unwrapResponseData<ListedMatch[]>(await apiClient.get(pathOf(kind), { signal }));
export const getDamaStats = async (kind: DamaKind, signal?: AbortSignal) =>
  unwrapResponseData<DamaStats>(await apiClient.get(`${pathOf(kind)}/stats`, { signal }));
export const openDama = async (kind: DamaKind, room: DamaRoom) =>
  unwrapResponseData<DamaGame>(await apiClient.post(pathOf(kind), room));
export const joinDama = async (kind: DamaKind, code: string) =>
  unwrapResponseData<DamaGame>(await apiClient.post(`${pathOf(kind)}/join`, { code }));
