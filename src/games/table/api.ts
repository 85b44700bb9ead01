import { apiClient, getAuthToken } from '@/app/http/apiClient';
import { unwrapResponseData } from '@/app/http/reply';
import { addressOf } from '@/app/http/send';
import type { PendingGameAction } from './sync/gameCache';
import type { BoardKind, GameKind, OnlineGame, UnchangedGame } from './types';

/** A player waits at the board: a request that takes longer is given up and made again. */
const patience = 10_000;

/** `known` is the version on the screen; the reply is short when there is no newer one. */
export async function readMatch<Game extends OnlineGame>(
  kind: BoardKind,
  id: number,
  known: number | undefined,
  signal: AbortSignal,
): Promise<Game | UnchangedGame> {
  const params = { known_version: known };
  return unwrapResponseData<Game | UnchangedGame>(
    await apiClient.get(`/games/${kind}/${id}`, { params, signal, timeout: patience }),
  );
}

/** The same action may be sent again until it is answered: the server does it once. */
export async function sendAction<Game extends OnlineGame>(
  kind: BoardKind,
  { gameId, data }: PendingGameAction<Game>,
): Promise<Game> {
  const path = `/games/${kind}/${gameId}/${'san' in data ? 'moves' : 'actions'}`;
  const headers = { 'Idempotency-Key': data.request_id };
  return unwrapResponseData<Game>(
    await apiClient.post(path, data, { headers, timeout: patience, kept: true }),
  );
}

export type RoomAction = 'fill_bots' | 'idle_vote' | 'respond';

/** What the people in a room vote on. All times are the server's. */
export type RoomControlState = {
  server_now?: string;
  /** Null for a spectator. */
  my_side: number | null;
  open_seats: number;
  fill_available_at?: string | null;
  fill_votes: number;
  fill_required: number;
  my_fill_vote: boolean;
  can_vote_idle: boolean;
  idle_available_at?: string | null;
  idle_votes: number;
  idle_required: number;
  my_idle_vote: boolean;
  target_name: string | null;
  /** Until when the flagged player must answer; absent while nobody is flagged. */
  deadline?: string | null;
  warning_for_me: boolean;
};

const controlOf = (kind: GameKind, id: number) => `/games/${kind}/${id}/room-control`;

export const readRoomControl = async (kind: GameKind, id: number, signal: AbortSignal) =>
  unwrapResponseData<RoomControlState>(await apiClient.get(controlOf(kind, id), { signal }));

export const actInRoom = async (kind: GameKind, id: number, action: RoomAction) =>
  unwrapResponseData<RoomControlState>(await apiClient.post(controlOf(kind, id), { action }));

const dismissalOf = (kind: GameKind, id: number) => `/games/${kind}/${id}/dismiss-empty`;

/** The player has left the room: if it is empty, the server closes it. */
export const dismissRoom = (kind: GameKind, id: number) =>
  apiClient.post(dismissalOf(kind, id), undefined, { timeout: 3_000 });

/** For a page that is being closed: the browser delivers it afterwards. */
export function dismissRoomAtPageEnd(kind: GameKind, id: number): void {
  const token = getAuthToken();
  if (!token) return;
  const headers = { Authorization: `Bearer ${token}`, Accept: 'application/json' };
  fetch(addressOf(dismissalOf(kind, id)), { method: 'POST', keepalive: true, headers }).catch(
    () => undefined,
  );
}

export type ChatChannel = 'players' | 'spectators';
export type ChatMessage = { id: number; name: string; body: string };

const chatOf = (kind: GameKind, id: number) => `/games/${kind}/${id}/chat`;

export const readChat = async (kind: GameKind, id: number, channel: ChatChannel, signal: AbortSignal) =>
  unwrapResponseData<ChatMessage[]>(await apiClient.get(chatOf(kind, id), { params: { channel }, signal }));

/** Answers all messages of the channel, with the new one. */
export const sendChat = async (kind: GameKind, id: number, channel: ChatChannel, body: string) =>
  unwrapResponseData<ChatMessage[]>(await apiClient.post(chatOf(kind, id), { channel, body }));

/** A match in a list. */
export type ListedMatch = { id: number; code: string; players: { name: string }[]; status: string };

export const listWatchable = async (kind: BoardKind, signal: AbortSignal) =>
  unwrapResponseData<ListedMatch[]>(await apiClient.get(`/games/${kind}/watch`, { signal }));

/** As a spectator sees it, who may play in it all the same. */
export const readWatched = async (kind: BoardKind, id: number, signal: AbortSignal) =>
  unwrapResponseData<OnlineGame>(await apiClient.get(`/games/${kind}/watch/${id}`, { signal }));

export type GameAdministration = { counts: Record<string, number>; games: ListedMatch[] };

export const readGameAdministration = async (kind: BoardKind, signal: AbortSignal) =>
  unwrapResponseData<GameAdministration>(await apiClient.get(`/games/${kind}/admin`, { signal }));
