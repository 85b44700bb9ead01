/*
 * Describes the data of the game as the client receives it and wraps the requests for listing,
 * statistics, opening and joining. Each request unwraps the response, so callers get the plain
 * data. Moves and pieces are typed as one viewer sees them, which means that a rank may be absent.
 */
import { apiClient } from '@/app/http/apiClient';
import { unwrapResponseData } from '@/app/http/reply';
import type { GameLevelProfile } from '../api';
import type { AskedLevel } from '../rules/generals/bot/levels';
import type { SeenMove, SeenPiece } from '../rules/generals/view';
import type { FirstPlayer } from '../table/firstPlayer';
import type { BoardGame, BoardState, GameStatus } from '../table/types';

/**
 * The result is ready text, shown beside the move as it stands.
 */
export type RecordedMove = SeenMove & { result: string };
export type ArmyState = BoardState<SeenPiece, RecordedMove> & {
  /** By side: whether the deployment is locked. */
  ready: boolean[];
  /** Those that have left a battle. */
  eliminated?: number[];
};
export type GeneralsGame = BoardGame<ArmyState>;

/** A game in a list, without its board. */
export type GameSummary = {
  id: number;
  code: string;
  status: GameStatus;
  players: { name: string; banner?: string | null }[];
  bot?: boolean;
  bot_level?: string | null;
};

export type GeneralsStats = {
  my_profile: GameLevelProfile;
  /**
   * The order matters: the leaderboard numbers the entries by their position.
   */
  top: { user_id: number; name: string; title: string; level: number; wins: number; xp: number }[];
  /**
   * Decides whether the page offers the admin tab and panel.
   */
  can_admin: boolean;
};

const path = '/games/generals';

/**
 * The signal lets a caller abandon a request whose answer is no longer wanted.
 */
export const listGenerals = async (signal?: AbortSignal) =>
  unwrapResponseData<GameSummary[]>(await apiClient.get(path, { signal }));
export const getGeneralsStats = async (signal?: AbortSignal) =>
  unwrapResponseData<GeneralsStats>(await apiClient.get(`${path}/stats`, { signal }));

/**
 * The level is optional, since a room without a bot has none.
 */
export const openGenerals = async (room: {
  bot: boolean;
  bot_level?: AskedLevel;
  first_player: FirstPlayer;
}) => unwrapResponseData<GeneralsGame>(await apiClient.post(path, room));
/**
 * Joins by the room's code and not by its id, and answers with the whole game, which the page
 * opens directly.
 */
export const joinGenerals = async (code: string) =>
  unwrapResponseData<GeneralsGame>(await apiClient.post(`${path}/join`, { code }));
