/*
 * Reads and saves whether the player wants the game chooser after signing in.
 */
import { apiClient } from '@/app/http/apiClient';
import { unwrapResponseData } from '@/app/http/reply';

export async function wantsLauncher(): Promise<boolean> {
  const reply = await apiClient.get('/games/welcome');
  // Only an explicit false turns it off; a missing value counts as yes.
  return unwrapResponseData<{ show_after_login?: boolean }>(reply).show_after_login !== false;
}

export const saveLauncherWish = (show_after_login: boolean) =>
  apiClient.post('/games/welcome', { show_after_login });
