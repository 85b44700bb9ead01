/*
 * Sends the admin requests of the game: listing games by filter, ending or deleting them, and
 * asking for or saving the dictionary key. The reading calls take the payload out of the reply and
 * put defaults where a field is absent, so a caller gets a full page, a boolean or a number. A
 * failed request isn't caught here; it rejects and is the caller's to handle.
 */
import { apiClient } from '@/app/http/apiClient';
import type { ScrabbleFinish, ScrabblePlayer } from '../../rules/scrabble/types';

export type ScrabbleAdminFilter = { q: string; status: string; validity: string; mode: string; page: number };
export const everyGame: ScrabbleAdminFilter = { q: '', status: '', validity: '', mode: '', page: 1 };

export type ScrabbleAdminGame = {
  id: number;
  code: string;
  status: string;
  game_type: string;
  play_mode?: string;
  completed_rounds: number;
  result_valid: boolean;
  finish_reason: ScrabbleFinish | null;
  winner_seats?: number[];
  winner_names?: string[];
  players?: ScrabblePlayer[];
};
export type ScrabbleAdminPage = {
  games: ScrabbleAdminGame[];
  pagination: { page: number; last_page: number; total: number };
  invalid: number;
};

const path = '/games/scrabble/admin';

export async function listAdminGames(
  filter: ScrabbleAdminFilter,
  signal?: AbortSignal,
): Promise<ScrabbleAdminPage> {
  const { data } = await apiClient.get<{
    data?: ScrabbleAdminGame[];
    pagination?: ScrabbleAdminPage['pagination'];
    invalid_count?: number;
  }>(`${path}/games`, { signal, params: filter });
  return {
    games: data?.data ?? [],
    pagination: data?.pagination ?? { page: 1, last_page: 1, total: 0 },
    invalid: data?.invalid_count ?? 0,
  };
}

type KeyStatus = { data?: { configured?: boolean } };
/**
 * The client's result has a `data`, and so has the reply body within it, hence the two steps.
 * Without the flag the answer is false.
 */
export const hasDictionaryKey = async (signal?: AbortSignal) =>
  Boolean((await apiClient.get<KeyStatus>(`${path}/api-key`, { signal })).data?.data?.configured);
export const saveDictionaryKey = async (api_key: string) =>
  Boolean((await apiClient.put<KeyStatus>(`${path}/api-key`, { api_key })).data?.data?.configured);

/**
 * This and `deleteGame` hand on the client's result as it is; a list already loaded stays as it
 * was until it is requested again.
 */
export const endGame = (id: number) => apiClient.post(`${path}/games/${id}/end`);
export const deleteGame = (id: number) => apiClient.delete(`${path}/games/${id}`);
export const deleteInvalidGames = async () =>
  (await apiClient.delete<{ data?: { deleted?: number } }>(`${path}/games/invalid`)).data?.data?.deleted ?? 0;
