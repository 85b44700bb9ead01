import { setWorkMode } from '@/app/http/workMode';
import { clearInventoryOfflineUser, rememberOfflineUser } from '@/app/offline/identity';
import type { AuthUser } from './types';

/** Keeps who uses this device, for a start without connection with this very token. */
export async function rememberUser(user: AuthUser, token: string): Promise<void> {
  clearInventoryOfflineUser();
  await rememberOfflineUser(user, token);
}

/** What every way into a session ends with: the account's own work mode, and a note of who it is. */
export async function welcomeUser(user: AuthUser, token: string): Promise<void> {
  if (user.active_work_mode) setWorkMode(user.active_work_mode);
  await rememberUser(user, token);
}
