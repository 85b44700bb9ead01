import { announce } from '@/app/events';
import { getAuthToken } from '@/app/http/apiClient';
import { rememberOfflineUser } from '@/app/offline/identity';
import type { AuthUser } from './types';

/**
 * Where the server names the account's functions, by their keys. The pages change once the user pauses; but what was taken
 * away is forgotten at once, so that it doesn't come back on a day without signal.
 */
export function heedFunctions(user: AuthUser, named: readonly string[] | undefined): void {
  const known = user.work_modes ?? [];
  if (!named || named.join() === known.map(({ key }) => key).join()) return;
  const work_modes = known.filter(({ key }) => named.includes(key));
  void rememberOfflineUser({ ...user, work_modes }, getAuthToken());
  announce('nimbra:function-lost');
}
