import { isNativeShell } from '@/app/config/config';
import { getAuthToken } from '@/app/http/apiClient';
import { wipeOfflineWorkspace } from '@/app/offline/workspace';
import { forgetPersonalNotes } from './personalNotes';
import { isTokenHeld } from './tabTokens';

/** Phones are one person's, put tabs aside, and must open without signal. */
const isPhone = () => isNativeShell || window.matchMedia('(pointer: coarse)').matches;

/**
 * Whoever closes the window without signing out leaves copies of records on the computer, for anyone who comes next. They go
 * once the sign-in page has reached the school; what the server has yet to get stays. Until then they are all that opens a
 * tab which the browser has put to sleep.
 */
export async function forgetClosedWindow(): Promise<void> {
  // Where the browser doesn't tell, another tab may need them.
  if (isPhone() || (await isTokenHeld()) !== false) return;
  forgetPersonalNotes();
  // Somebody may have signed in here meanwhile.
  await wipeOfflineWorkspace(() => getAuthToken() !== null);
}
