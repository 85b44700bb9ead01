/*
 * Fetches the open Scrabble and Chess invitations and sends the player's answer to either.
 * Failures are not caught here, because useInvitations must tell a refusal from an answer that may
 * have been heard.
 */
import { apiClient } from '@/app/http/apiClient';
import { unwrapResponseData } from '@/app/http/reply';
import type { ChessMode } from '../table/types';
import type { Decision } from './useInvitations';

export type ScrabbleInvitation = {
  id: number;
  from: string | null;
  play_mode: string | null;
  max_players: number;
  turn_minutes: number | null;
};
export type ChessInvitation = {
  id: number;
  from: string | null;
  mode: ChessMode;
  time_seconds: number | null;
};

type Presence<Invitation> = { invitations?: Invitation[] };

export const listScrabbleInvitations = async (signal: AbortSignal): Promise<ScrabbleInvitation[]> => {
  // The undefined stands in the place of the body, so that the signal lands among the options; the
  // get below has no body to skip.
  const reply = await apiClient.post('/games/scrabble/presence', undefined, { signal });
  // A reply without a list counts as no invitations.
  return unwrapResponseData<Presence<ScrabbleInvitation>>(reply).invitations ?? [];
};

export const listChessInvitations = async (signal: AbortSignal): Promise<ChessInvitation[]> => {
  const reply = await apiClient.get('/games/chess/presence', { signal });
  return unwrapResponseData<Presence<ChessInvitation>>(reply).invitations ?? [];
};

export async function answerInvitation(
  game: 'scrabble' | 'chess',
  id: number,
  answer: { decision: Decision; message?: string | null },
): Promise<number | null> {
  const reply = await apiClient.post(`/games/${game}/invitations/${id}/respond`, answer);
  // Null means that there is no game to open, and the player then stays on the current page.
  return unwrapResponseData<{ game_id?: number | null }>(reply).game_id ?? null;
}
