import { readStorageSafely, removeStorageSafely, writeStorageSafely } from '@/app/storage';
import type { AuthEnvironment } from './authEnvironment';

/**
 * `remembered` tokens outlive the browser, the others end with their tab. The key of the account's half-written texts
 * stands beside the token, and goes with it.
 */
type WebToken = { token: string; textKey: string | null; remembered: boolean };

const sessionKey = 'nimbra.auth.session.token';
const rememberedKey = 'nimbra.auth.remembered.token';
const textKeyOf = (tokenKey: string) => `${tokenKey}.text-key`;
const signedOutKey = 'nimbra.auth.signed-out';

export function readWebToken({ sessionStorage, localStorage }: AuthEnvironment): WebToken | null {
  const ofTab = readStorageSafely(sessionStorage, sessionKey);
  const token = ofTab ?? readStorageSafely(localStorage, rememberedKey);
  const textKey = ofTab
    ? readStorageSafely(sessionStorage, textKeyOf(sessionKey))
    : readStorageSafely(localStorage, textKeyOf(rememberedKey));
  return token ? { token, textKey, remembered: !ofTab } : null;
}

export function writeWebToken({ token, textKey, remembered }: WebToken, environment: AuthEnvironment): void {
  const [storage, key] = remembered
    ? [environment.localStorage, rememberedKey]
    : [environment.sessionStorage, sessionKey];
  writeStorageSafely(storage, key, token);
  if (textKey) writeStorageSafely(storage, textKeyOf(key), textKey);
  else removeStorageSafely(storage, textKeyOf(key));
}

/** Whoever signs out means this tab: no other tab's session may open it again. */
export function closeTab({ sessionStorage }: AuthEnvironment): void {
  writeStorageSafely(sessionStorage, signedOutKey, '1');
}

export const isTabClosed = ({ sessionStorage }: AuthEnvironment) =>
  readStorageSafely(sessionStorage, signedOutKey) !== null;

export const reopenTab = ({ sessionStorage }: AuthEnvironment) =>
  removeStorageSafely(sessionStorage, signedOutKey);

/** All tabs share the remembered token: of a session that has `ended`, only its own may go. */
export function clearWebTokens(
  { sessionStorage, localStorage }: AuthEnvironment,
  ended?: string | null,
): void {
  for (const key of [sessionKey, textKeyOf(sessionKey)]) removeStorageSafely(sessionStorage, key);
  if (ended && readStorageSafely(localStorage, rememberedKey) !== ended) return;
  for (const key of [rememberedKey, textKeyOf(rememberedKey)]) removeStorageSafely(localStorage, key);
}
