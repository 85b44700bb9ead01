/*
 * Signs a person in and answers with a result that a form can show: a failed request or a session
 * that can't be opened comes back as a message and isn't thrown. A payload holds either a gate,
 * which asks for a further step, or a token, which goes through openSession into enterSession with
 * the caller's `enter`. login and completeMfa share signInOrGate for this; completeFirstLogin
 * looks for no gate, but adds the synchronization or the refused fields to its answer.
 */
import { setAuthToken } from '@/app/http/apiClient';
import { fieldErrors, ShownError, unwrapResponseData } from '@/app/http/reply';
import { RequestError } from '@/app/http/send';
import { setWorkMode } from '@/app/http/workMode';
import { getAccountOf, postFirstLogin, postLogin, postMfaCode } from './api';
import {
  type Payload,
  parseAuthGate,
  textKeyFromPayload,
  tokenFromPayload,
  userFromPayload,
} from './authGate';
import { type Enter, enterSession } from './enterSession';
import { describeSignInFailure } from './signInFailure';
import type { AuthSession, SignInResult } from './types';

type Input<K extends 'login' | 'completeMfa' | 'completeFirstLogin'> = Parameters<AuthSession[K]>[0];

async function openSession(payload: Payload, remember: boolean, enter: Enter): Promise<void> {
  const token = tokenFromPayload(payload);
  if (!token) throw new ShownError('The server did not issue an access token.');
  // A user in the payload saves a second request. Otherwise the account is fetched with the token
  // as an argument, since nothing here has given it to the client yet.
  const user = userFromPayload(payload) ?? userFromPayload(await getAccountOf(token));
  if (!user) throw new ShownError('The server did not return the signed-in user.');
  await enterSession({ user, token, textKey: textKeyFromPayload(payload), remember }, enter);
}

/**
 * The body of a refusal may carry a gate too; a failure that is no RequestError has none to look
 * for.
 */
function gateInRefusal(failure: unknown) {
  return failure instanceof RequestError ? parseAuthGate(unwrapResponseData(failure.response)) : null;
}

async function signInOrGate(
  request: Promise<Payload>,
  remember: boolean,
  enter: Enter,
  refusal: string,
): Promise<SignInResult> {
  try {
    const payload = await request;
    const gate = parseAuthGate(payload);
    if (gate) return { ok: false, gate, message: gate.message };
    await openSession(payload, remember, enter);
    return { ok: true };
  } catch (failure) {
    // The failure may come from openSession as well as from the request, so the client must not
    // keep the token of a half-opened session.
    setAuthToken(null);
    const gate = gateInRefusal(failure);
    if (gate) return { ok: false, gate, message: gate.message };
    return { ok: false, message: describeSignInFailure(failure, refusal) };
  }
}

export async function login({ identifier, password, remember }: Input<'login'>, enter: Enter) {
  setWorkMode('');
  const request = postLogin(identifier.trim(), password);
  return signInOrGate(request, remember, enter, 'The email or password is incorrect.');
}

export async function completeMfa(
  { challenge, code, remember }: Input<'completeMfa'>,
  enter: Enter,
): Promise<SignInResult> {
  if (!challenge) {
    return { ok: false, message: 'The verification challenge has expired. Sign in again.' };
  }
  const request = postMfaCode(challenge, code.trim());
  return signInOrGate(request, remember, enter, 'The verification code was not accepted.');
}

export async function completeFirstLogin(
  { challenge, remember, ...input }: Input<'completeFirstLogin'>,
  enter: Enter,
): ReturnType<AuthSession['completeFirstLogin']> {
  if (!challenge) return { ok: false, message: 'The first-login session has expired. Sign in again.' };
  try {
    // `remember` isn't sent to the server; it goes to openSession alone.
    const payload = await postFirstLogin({ challenge, ...input });
    await openSession(payload, remember, enter);
    return { ok: true, synchronization: payload.credential_synchronization ?? null };
  } catch (failure) {
    setAuthToken(null);
    return {
      ok: false,
      message: describeSignInFailure(failure, 'First-login setup could not be completed.'),
      refused: fieldErrors(failure),
    };
  }
}
