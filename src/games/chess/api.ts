/*
 * Gives every chess request a typed function, built on two helpers: read for GET and write for
 * POST, both under the same base path and both unwrapping the reply. Types are stated, not
 * checked, so a changed reply from the server shows up only where it is used.
 */
import { apiClient } from '@/app/http/apiClient';
import { unwrapResponseData } from '@/app/http/reply';
import type { GameLevelProfile } from '../api';
import type { FirstPlayer } from '../table/firstPlayer';
import type { ChessColor, ChessMatch, ChessMode } from '../table/types';
import type { SavedGame } from './savedGames';

export type ChessStats = {
  my_profile: GameLevelProfile;
  top: { user_id: number; name: string; profile: { level: number }; wins: number; draws: number }[];
  can_admin: boolean;
};
/**
 * Here level is the number shown beside the name, while bot_level names the bot that plays for the
 * ghost.
 */
export type ChessGhost = { user_id: number; name: string; level: number; bot_level: string };
export type ChessBracket = {
  id: number;
  name: string;
  status: string;
  host_id: number;
  champion_id: number | null;
  entries: { user_id: number; name: string }[];
  matches: ChessBracketMatch[];
};
export type ChessBracketMatch = {
  id: number;
  round: number;
  slot: number;
  white_id: number;
  black_id: number;
  status: string;
  winner: ChessColor | null;
  /**
   * Null when the pairing has no game to open.
   */
  game_id: number | null;
};
export type PracticeResult = { xp_awarded?: number; profile?: GameLevelProfile };
export type SchoolPlayer = { id: number; name: string };

/**
 * The signal lets a caller abort a request whose answer is no longer wanted.
 */
const read = async <T>(path: string, signal?: AbortSignal, params?: Record<string, unknown>): Promise<T> =>
  unwrapResponseData<T>(await apiClient.get(`/games/chess${path}`, { signal, params }));
const write = async <T>(path: string, body?: object): Promise<T> =>
  unwrapResponseData<T>(await apiClient.post(`/games/chess${path}`, body));

export const listChessMatches = (signal?: AbortSignal) => read<ChessMatch[]>('', signal);
export const getChessStats = (signal?: AbortSignal) => read<ChessStats>('/stats', signal);
export const listChessBrackets = (signal?: AbortSignal) => read<ChessBracket[]>('/tournaments', signal);
export const listChessGhosts = (signal?: AbortSignal) => read<ChessGhost[]>('/ghosts', signal);
export const findChessPlayers = (q: string, signal?: AbortSignal) =>
  read<SchoolPlayer[]>('/players', signal, { q });

/**
 * Shares its path with listChessMatches; only the method tells creating from listing.
 */
export const createChessRoom = (room: { mode: ChessMode; time_seconds: number; first_player: FirstPlayer }) =>
  write<ChessMatch>('', room);
export const joinChessRoom = (code: string) => write<ChessMatch>('/join', { code });
export const actInChess = (id: number, type: 'resign' | 'offer_draw' | 'accept_draw') =>
  write<ChessMatch>(`/${id}/actions`, { type });
export const challengeToChess = (id: number, user_id: number) => write(`/${id}/invitations`, { user_id });

export const createChessBracket = (name: string) => write('/tournaments', { name });
/**
 * The step is part of the path and no body is sent: step "start" for bracket 7 posts to
 * /tournaments/7/start.
 */
export const changeChessBracket = (id: number, step: 'registration' | 'start' | 'advance') =>
  write(`/tournaments/${id}/${step}`);

/**
 * Sends only the text of each move, without its squares or color. The color falls back to White
 * and the level to level, then to junior high; unlike ??, the || also passes over an empty
 * bot_level.
 */
export const sendPracticeResult = ({ id, my_color, bot_level, level, moves }: SavedGame) =>
  write<PracticeResult>('/practice', {
    client_id: id,
    player_color: my_color ?? 'w',
    bot_level: bot_level || level || 'junior_high',
    moves: moves.map(({ san }) => ({ san })),
  });
