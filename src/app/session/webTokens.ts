import { readStorageSafely, removeStorageSafely, writeStorageSafely } from '@/app/storage';
import type { AuthEnvironment } from './authEnvironment';

/** `remembered` tokens outlive the browser, the others end with their tab. */
type WebToken = { token: string; remembered: boolean };

const sessionKey = 'nimbra.auth.session.token';
const rememberedKey = 'nimbra.auth.remembered.token';

export function readWebToken({ sessionStorage, localStorage }: AuthEnvironment): WebToken | null {
  const ofTab = readStorageSafely(sessionStorage, sessionKey);
  const token = ofTab ?? readStorageSafely(localStorage, rememberedKey);
  return token ? { token, remembered: !ofTab } : null;
}

export function writeWebToken({ token, remembered }: WebToken, environment: AuthEnvironment): void {
  if (remembered) writeStorageSafely(environment.localStorage, rememberedKey, token);
  else writeStorageSafely(environment.sessionStorage, sessionKey, token);
}

/** All tabs share the remembered token: of a session that has `ended`, only its own may go. */
export function clearWebTokens(
  { sessionStorage, localStorage }: AuthEnvironment,
  ended?: string | null,
): void {
  removeStorageSafely(sessionStorage, sessionKey);
  if (ended && readStorageSafely(localStorage, rememberedKey) !== ended) return;
  removeStorageSafely(localStorage, rememberedKey);
}
