import { apiClient } from '@/app/http/apiClient';
import { unwrapResponseData } from '@/app/http/reply';
import { currentScope } from '@/app/http/schoolScope';
import { notReached } from '@/app/http/send';
import { type Payload, textKeyFromPayload, tokenFromPayload, userFromPayload } from './authGate';
import { deviceSecrets, keepDeviceSecret } from './deviceSecrets';
import type { AuthUser } from './types';

async function get(path: string, timeout?: number): Promise<Payload> {
  return unwrapResponseData(await apiClient.get(path, { timeout }));
}

/** Who signs in has nothing here yet that a foreign reply could harm. */
const signingIn = { isSchools: () => true };

async function post(path: string, body?: object): Promise<Payload> {
  return unwrapResponseData(await apiClient.post(path, body, signingIn));
}

/** A step of the sign-in with a secret that can be guessed. */
async function signInStep(path: string, body: object): Promise<Payload> {
  const secrets = deviceSecrets();
  const payload = await post(path, secrets.length > 0 ? { ...body, device_secrets: secrets } : body);
  const user = userFromPayload(payload);
  if (user && typeof payload.device_secret === 'string') keepDeviceSecret(user.id, payload.device_secret);
  return payload;
}

/** Some replies say something to the user beside the record. */
async function postForMessage(path: string, body: object): Promise<{ payload: Payload; message: string }> {
  const reply = await apiClient.post<{ message?: string } | null>(path, body, signingIn);
  return { payload: unwrapResponseData(reply), message: reply.data?.message ?? '' };
}

/** Nothing else on the way knows whose session it is. */
function namesUser(body: unknown): boolean {
  const id = userFromPayload(unwrapResponseData({ data: body }))?.id;
  const { actor_id } = currentScope();
  return Boolean(id) && (!actor_id || Number(id) === actor_id);
}

/** A session that is over is answered with a 401; a reply that names nobody says nothing about it. */
export async function getSession(): Promise<{
  user: AuthUser;
  renewedToken: string | null;
  textKey: string | null;
}> {
  const session: Payload = unwrapResponseData(await apiClient.get('/auth/session', { isSchools: namesUser }));
  const user = userFromPayload(session);
  if (!user) throw notReached();
  return { user, renewedToken: tokenFromPayload(session), textKey: textKeyFromPayload(session) };
}

/** The account under the work mode that the request carries. */
export const getAccount = (timeout?: number) => get('/auth/me', timeout);

const bearing = (token: string) => ({ headers: { Authorization: `Bearer ${token}` } });

/** The page itself doesn't use the token yet. */
export const getAccountOf = async (token: string): Promise<Payload> =>
  unwrapResponseData(await apiClient.get('/auth/me', bearing(token)));

export function postLogin(identifier: string, password: string): Promise<Payload> {
  return signInStep('/auth/login', {
    identifier,
    login: identifier,
    [identifier.includes('@') ? 'email' : 'username']: identifier,
    password,
    device_name: 'Nimbra School Records',
  });
}

export const postMfaCode = (challenge: string, code: string) => signInStep('/auth/mfa', { challenge, code });

export function postFirstLogin(input: {
  challenge: string;
  password: string;
  passwordConfirmation: string;
  acceptPrivacy: boolean;
}): Promise<Payload> {
  return signInStep('/auth/first-login', {
    challenge: input.challenge,
    password: input.password || undefined,
    password_confirmation: input.passwordConfirmation || undefined,
    accept_privacy: input.acceptPrivacy,
  });
}

export const postGoogleCredential = (credential: string) => postForMessage('/auth/google', { credential });

export const postGoogleStudent = (record: Payload) => postForMessage('/auth/google/student', record);

/** The page itself has forgotten the token by then. */
export const postLogout = (token: string) => apiClient.post('/auth/logout', undefined, bearing(token));

export const postRevokedTokens = (digests: string[]) => apiClient.post('/auth/revoked-tokens', { digests });

export const getTournamentPresence = () => get('/games/tournament-presence');
