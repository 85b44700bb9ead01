import { readStorageSafely, removeStorageSafely, writeStorageSafely } from '@/app/storage';
import type { AuthEnvironment } from './authEnvironment';

/** `remembered` tokens outlive the browser, the others end with their tab. */
type WebToken = { token: string; remembered: boolean };

const sessionKey = 'nimbra.auth.session.token';
const rememberedKey = 'nimbra.auth.remembered.token';
const signedOutKey = 'nimbra.auth.signed-out';

export function readWebToken({ sessionStorage, localStorage }: AuthEnvironment): WebToken | null {
  const ofTab = readStorageSafely(sessionStorage, sessionKey);
  const token = ofTab ?? readStorageSafely(localStorage, rememberedKey);
  return token ? { token, remembered: !ofTab } : null;
}

export function writeWebToken({ token, remembered }: WebToken, environment: AuthEnvironment): void {
  if (remembered) writeStorageSafely(environment.localStorage, rememberedKey, token);
  else writeStorageSafely(environment.sessionStorage, sessionKey, token);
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
  removeStorageSafely(sessionStorage, sessionKey);
  if (ended && readStorageSafely(localStorage, rememberedKey) !== ended) return;
  removeStorageSafely(localStorage, rememberedKey);
}
