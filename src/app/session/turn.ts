import { isNativeShell } from '@/app/config/config';
import { pageStorage, readStorageSafely, removeStorageSafely, writeStorageSafely } from '@/app/storage';

/**
 * A browser has one account at a time: that of the last sign-in, in whichever tab. Browsers put tabs aside, and open them
 * again when somebody else sits there: so the device notes whose turn it is, and each tab whose it was. The Android app has
 * one window.
 */

const turnKey = 'nimbra.auth.turn';
const tabKey = 'nimbra.auth.tab-user';
/** Someone has signed out, and nobody in since. */
const nobody = '0';

const turn = () => readStorageSafely(pageStorage('local'), turnKey);

/** Who was signed in last since the page was loaded. */
let pageUser: number | undefined;

/** For `tabUser` and `hasServedAnother`. */
export function noteTab(userId: number): void {
  pageUser = userId;
  writeStorageSafely(pageStorage('session'), tabKey, String(userId));
}

/** What they have begun may still be going on in this page. */
export const hasServedAnother = (userId: number) => pageUser !== undefined && pageUser !== userId;

/** The turn is this user's, and so is this tab. Answers whether the last one here was somebody else. */
export function takeTurn(userId: number): boolean {
  noteTab(userId);
  const storage = pageStorage('local');
  const isAnother = turn() !== String(userId);
  // A full store takes no new name: the former one would keep everybody else out.
  if (isAnother && !writeStorageSafely(storage, turnKey, String(userId)))
    removeStorageSafely(storage, turnKey);
  return isAnother;
}

/** The user has signed out: a tab that still has a session of theirs, by another token too, doesn't open it again. */
export function endTurn(userId: number | undefined): void {
  if (turn() === String(userId)) writeStorageSafely(pageStorage('local'), turnKey, nobody);
}

/** Where none was noted yet, the first one to ask has it. */
export function hasTurn(userId: number): boolean {
  if (isNativeShell) return true;
  if (turn() === null) takeTurn(userId);
  return [null, String(userId)].includes(turn());
}

/** Whose pages this tab has shown last. */
export function tabUser(): number | undefined {
  return Number(readStorageSafely(pageStorage('session'), tabKey)) || undefined;
}

/** Somebody else has signed in since: what all tabs share is theirs. */
export function isAnothersTurn(): boolean {
  const user = tabUser();
  return user !== undefined && turn() !== nobody && !hasTurn(user);
}

/** For as long as the tab shows this user's pages. Returns the function that ends the watch. */
export function watchTurn(userId: number, onLost: () => void): () => void {
  noteTab(userId);
  const watching = new AbortController();
  const { signal } = watching;
  function look(): void {
    if (signal.aborted || hasTurn(userId)) return;
    watching.abort();
    onLost();
  }
  // Of a sign-out, the other tabs are told with all that belongs to it.
  const hear = ({ key, newValue }: StorageEvent) => {
    if (key === turnKey && newValue && newValue !== nobody) look();
  };
  window.addEventListener('storage', hear, { signal });
  // The browser had put the tab aside.
  window.addEventListener('pageshow', look, { signal });
  document.addEventListener('visibilitychange', look, { signal });
  look();
  return () => watching.abort();
}
