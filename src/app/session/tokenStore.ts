import { ShownError } from '@/app/http/reply';
import { withTimeout } from '@/app/push/withTimeout';
import { type AuthEnvironment, authEnvironment } from './authEnvironment';
import { requestTokenFromTabs, showWhetherHolding, tabTokenResponder } from './tabTokens';
import { tabUser } from './turn';
import { clearWebTokens, isTabClosed, readWebToken, reopenTab, writeWebToken } from './webTokens';

/** Keeps the bearer token: in the browser's stores, or in the Android shell's own secure one. */

async function callNativeTokenStore(
  operation: 'get' | 'set' | 'remove',
  value = '',
  { secureToken }: AuthEnvironment = authEnvironment(),
): Promise<string | null> {
  if (!secureToken) throw new ShownError('Secure mobile storage is unavailable.');
  const answer = new Promise<string | null>((resolve, reject) => {
    const success = (answer?: unknown) => resolve(answer ? String(answer) : null);
    const failure = () => reject(new ShownError('Secure mobile storage operation failed.'));
    if (operation === 'set') secureToken.set(value, success, failure);
    else secureToken[operation](success, failure);
  });
  return withTimeout(answer, 'The secure storage of this device does not answer. Try again.');
}

/** Stands before a token that the app keeps for the page's next start alone: it isn't remembered. */
const once = 'once ';

export async function readStoredToken(environment = authEnvironment()): Promise<string | null> {
  if (environment.nativeShell) {
    clearWebTokens(environment);
    const stored = await callNativeTokenStore('get', '', environment);
    if (!stored?.startsWith(once)) return stored;
    await callNativeTokenStore('remove', '', environment);
    // The app may have ended before that start: the next one isn't signed in.
    return tabUser() ? stored.slice(once.length) : null;
  }
  tabTokenResponder(environment);
  const own = readWebToken(environment)?.token;
  const handedOver = own || isTabClosed(environment) ? null : await requestTokenFromTabs(environment);
  if (handedOver) writeWebToken({ ...handedOver, remembered: false }, environment);
  showWhetherHolding(environment);
  return own ?? handedOver?.token ?? null;
}

export async function saveStoredToken(
  token: string,
  remember = false,
  environment = authEnvironment(),
): Promise<void> {
  if (!token) throw new ShownError('Authentication token is missing.');
  clearWebTokens(environment);
  reopenTab(environment);
  if (environment.nativeShell) {
    try {
      await callNativeTokenStore(remember ? 'set' : 'remove', token, environment);
    } catch (failure) {
      // A slow store may still take the token, and would open the next start to whoever holds the phone.
      void clearStoredToken(token, environment);
      throw failure;
    }
    return;
  }
  writeWebToken({ token, textKey: null, remembered: remember }, environment);
  tabTokenResponder(environment);
  showWhetherHolding(environment);
}

/** Answers whether the page finds the token that was saved when it is loaded anew. */
export async function keepForNewStart(token: string, environment = authEnvironment()): Promise<boolean> {
  if (!environment.nativeShell) return readWebToken(environment)?.token === token;
  try {
    const stored = await callNativeTokenStore('get', '', environment);
    if (stored !== token) await callNativeTokenStore('set', once + token, environment);
    return true;
  } catch {
    return false;
  }
}

/** Puts a token that the server issued anew where the old one stands: nobody is remembered who didn't ask for it. */
export async function replaceStoredToken(token: string, environment = authEnvironment()): Promise<void> {
  if (environment.nativeShell) {
    const remembered = await callNativeTokenStore('get', '', environment);
    if (remembered) await callNativeTokenStore('set', token, environment);
    return;
  }
  const held = readWebToken(environment);
  if (held) writeWebToken({ ...held, token }, environment);
}

/** Given the token that the server has refused, it leaves alone what another tab has remembered since. */
export async function clearStoredToken(
  refused?: string | null,
  environment = authEnvironment(),
): Promise<void> {
  clearWebTokens(environment, refused);
  showWhetherHolding(environment);
  if (environment.nativeShell) await callNativeTokenStore('remove', '', environment).catch(() => null);
}
