/*
 * Fetches the signed-in player's level and results in one game from the server's stats.
 */
import { apiClient } from '@/app/http/apiClient';
import { unwrapResponseData } from '@/app/http/reply';

/** How far a player has come in one game. */
export type GameLevelProfile = {
  level?: number;
  title?: string;
  xp?: number;
  next_level_xp?: number | null;
  wins?: number;
  draws?: number;
  played?: number;
};

export async function getGameLevel(
  game: 'scrabble' | 'chess' | 'generals',
  signal?: AbortSignal,
): Promise<GameLevelProfile | null> {
  const reply = await apiClient.get(`/games/${game}/stats`, { signal });
  // A reply without my_profile becomes null, so callers have one value for "no profile".
  return unwrapResponseData<{ my_profile?: GameLevelProfile }>(reply).my_profile ?? null;
}
