import { apiClient } from '@/app/http/apiClient';
import { unwrapResponseData } from '@/app/http/reply';
import type { PendingGameAction } from './sync/gameCache';
import type { BoardKind, OnlineGame, UnchangedGame } from './types';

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
  return unwrapResponseData<Game>(await apiClient.post(path, data, { headers, timeout: patience }));
}
