import { getAuthToken } from '@/app/http/apiClient';
import { keepTrying } from '@/app/http/keepTrying';
import { deviceIsOffline } from '@/app/http/retryable';
import { heldTextKey, holdTextKey } from '@/app/saving/textKey';
import { tidyTexts } from '@/app/saving/unfinishedTexts';
import { getSession } from './api';
import { authEnvironment } from './authEnvironment';
import { readWebToken, writeWebToken } from './webTokens';

/** The key that the browser has kept beside this page's token, for a start without connection. */
export function takeUpTextKey(environment = authEnvironment()): void {
  const stored = readWebToken(environment);
  holdTextKey(stored && stored.token === getAuthToken() ? stored.textKey : null);
}

/** The server gives it with each session. */
export function keepTextKey(
  textKey: string | null,
  token = getAuthToken(),
  environment = authEnvironment(),
): void {
  if (!textKey || environment.nativeShell) return;
  holdTextKey(textKey, token);
  const stored = readWebToken(environment);
  // Another tab may have remembered somebody else meanwhile.
  if (stored && stored.token === token) writeWebToken({ ...stored, textKey }, environment);
}

const interval = 30_000;

/**
 * A session that began without connection may have no key yet: what is typed meanwhile must not stay open when its user
 * signs out. Returns the function that ends the asking.
 */
export function awaitTextKey(userId: number): () => void {
  let isAnswered = authEnvironment().nativeShell || heldTextKey() !== null;
  async function ask(): Promise<void> {
    const token = getAuthToken();
    if (isAnswered || deviceIsOffline()) return;
    const { textKey } = await getSession();
    isAnswered = true;
    if (getAuthToken() !== token) return;
    keepTextKey(textKey);
    await tidyTexts(userId);
  }
  return keepTrying(() => void ask().catch(() => undefined), interval);
}
