import { isNativeShell } from '@/app/config/config';
import { wipeOfflineWorkspace } from '@/app/offline/workspace';
import { forgetPersonalNotes } from './personalNotes';
import { isTokenHeld } from './tabTokens';

/** Phones are one person's, put tabs aside, and must open without signal. */
const isPhone = () => isNativeShell || window.matchMedia('(pointer: coarse)').matches;

/**
 * Whoever closes the window without signing out leaves copies of records on the computer, for anyone who comes next. They go
 * at the next start; what the server has yet to get stays.
 */
export async function forgetClosedWindow(): Promise<void> {
  // Where the browser doesn't tell, another tab may need them.
  if (isPhone() || (await isTokenHeld()) !== false) return;
  forgetPersonalNotes();
  await wipeOfflineWorkspace();
}
