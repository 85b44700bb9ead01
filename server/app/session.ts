/*
 * Signs people in and out and tells them who they are. A password leads through an optional code
 * and an optional first-login gate to a session, and a challenge carries the sign-in from one
 * request to the next. Comparing and hashing passwords are steps at which other requests may run,
 * so what was read before them is read again before it is relied on. Refusals are returned as
 * replies, and the tokens themselves are stored only as digests.
 */
import { randomBytes } from 'node:crypto';
import type { AuthUser } from '../../src/app/session/types.ts';
import { type PublicRoutes, Reply, type Routes } from '../core/api.ts';
import { everyone } from '../core/callers.ts';
import type { Database } from '../core/database.ts';
import { type Check, optional, readFields, text } from '../core/fields.ts';
import { type Call, digest, type PublicCall } from '../core/request.ts';
import { outcomeOf, type Steps } from '../core/steps.ts';
import type { Account } from '../core/viewer.ts';
import { describeRegistration, registrationOf } from '../home/accounts/undecided.ts';
import { accountById, accountStanding, accountsNamed, workModeOf, workModesOf } from './accounts.ts';
import { forgetOldFailures, openTry } from './attempts.ts';
import { challengeHolder, closeChallenges, countGuess, openChallenge } from './challenges.ts';
import { knownDevice, renewDeviceSecret } from './knownDevices.ts';
import { hashAtStart, hashPassword, isStrongEnough, noneConnected, passwordMatches } from './passwords.ts';
import { ownPictures } from './photos.ts';
import { forgetEndedSessions } from './viewer.ts';

export const inactiveAccount = 'This account is not active. Ask your school to open it again.';
/** The same for everyone, and for a name that nobody has: it doesn't tell whose account there is. */
const wrongPassword =
  'The email or password is incorrect. If it is forgotten, learners get a new one from their adviser, everybody else from the principal.';
/**
 * Holds for signing in as well as for choosing a password, so nobody can choose one that the
 * sign-in would refuse for its length.
 */
export const longestPassword = 4096;
const firstLoginExpired = 'The first-login session has expired. Sign in again.';
/** Compared when the account is unknown, so that the time of the answer doesn't tell. */
const nobodysPassword = hashAtStart(randomBytes(16).toString('hex'));

export const publicSessionRoutes: PublicRoutes = {
  'POST /auth/login': signIn,
  'POST /auth/mfa': confirmCode,
  'POST /auth/first-login': finishFirstLogin,
  'POST /auth/revoked-tokens': endSessions,
};

export const sessionRoutes: Routes = {
  'GET /auth/session': everyone(currentSession),
  'GET /auth/me': everyone(selectWorkMode),
  'POST /auth/logout': everyone(signOut),
};

const withoutSpaces = (text: string) => text.replace(/\s/g, '');

function* signIn(call: PublicCall): Steps<unknown> {
  const { identifier, device_name } = readFields(
    {
      ...call.body,
      identifier: call.body.identifier ?? call.body.login ?? call.body.email ?? call.body.username,
    },
    { identifier: text(), password: text(longestPassword), device_name: optional(text()) },
  );
  // As it was typed: a space at its end belongs to a password.
  const password = String(call.body.password);
  // An LRN is often written in groups, but a username may have a space.
  const inOne = withoutSpaces(identifier);
  const stored = accountsNamed(call.db, identifier)[0] ?? accountsNamed(call.db, inOne)[0];
  call.event.action = 'sign_in';
  call.event.user_id = stored?.id ?? null;
  call.event.school_id = stored?.school_id ?? null;
  // A known account is counted by its id, so all its names share one count. An unknown name is
  // counted without spaces and in lower case, so that writing it differently doesn't start a new
  // count.
  const { begin, wasRight } = openTry(
    call,
    stored
      ? { of: `password ${stored.id}`, device: knownDevice(call, stored.id) }
      : { of: `name ${inOne.toLowerCase()}`, device: null },
  );
  // An account of Google's has no password here.
  const asked = stored ? undefined : registrationOf(call.db, inOne);
  // There is something to compare in each case, also for an account that has no password. The
  // choice falls on the account first, then on a registration that is still undecided, then on
  // nobody's password.
  const hash = stored?.password_hash || asked?.password_hash || nobodysPassword;
  const matches = yield* outcomeOf(passwordMatches(password, hash, begin));
  // Someone whose registration is undecided hears how it stands, but only with the right password.
  // That is no failure, though no session follows.
  if (asked && matches) {
    wasRight();
    return refused(call, describeRegistration(asked));
  }
  // Read again, since the account may have changed during the comparison. If its password is
  // another one by now, the match was with the former one and doesn't count.
  const account = stored && accountById(call.db, stored.id, call.now);
  if (!account || !matches || account.password_hash !== stored.password_hash) {
    return refused(call, wrongPassword);
  }
  // Comes before the check below: the password was right, so it must not count as a failure even
  // if the account is closed. Only someone who knows the password learns that it is.
  wasRight();
  if (!account.is_active) return refused(call, inactiveAccount);
  if (account.mfa_code_hash) {
    const { challenge, expiresAt } = openChallenge(call.db, account, 'mfa', device_name, call.now);
    return {
      mfa_required: true,
      message: 'Enter the verification code of your account to continue.',
      challenge,
      challenge_expires_at: expiresAt,
      action_url: null,
      user: { name: account.spoken_name },
    };
  }
  return admit(call, account, device_name);
}

function* confirmCode(call: PublicCall): Steps<unknown> {
  const { challenge, code } = readFields(call.body, { challenge: text(), code: text(20) });
  call.event.action = 'confirm_sign_in_code';
  const expired = 'The verification challenge has expired. Sign in again.';
  const asked = challengeHolder(call.db, challenge, 'mfa', call.now);
  // The guess is counted before the comparison, so codes sent at the same time can't get past the
  // limit. A challenge that is no longer open isn't counted.
  if (!asked || !countGuess(call.db, challenge)) return refused(call, expired);
  const { id, mfa_code_hash } = asked.account;
  call.event.user_id = id;
  const { begin, wasRight } = openTry(call, { of: `code ${id}`, device: knownDevice(call, id) });
  // Authenticators show the code in groups, so 246 810 is compared as 246810.
  const matches = yield* outcomeOf(passwordMatches(withoutSpaces(code), mfa_code_hash ?? '', begin));
  if (!matches) return refused(call, 'The verification code was not accepted.');
  wasRight();
  // Another request may have used or closed the challenge during the comparison. Its holder also
  // brings the account as it is now and the device name from the first step.
  const holder = challengeHolder(call.db, challenge, 'mfa', call.now);
  return holder ? admit(call, holder.account, holder.deviceName) : refused(call, expired);
}

/** The last step of a sign-in: the first-login gate while something is missing there, else the token. */
export function admit(call: PublicCall, account: Account, deviceName: string | null) {
  const password_change_required = Boolean(account.password_change_required);
  const privacy_required = !account.privacy_accepted_at;
  // Both must be done before there is a token. An account that lacks only the consent still gets
  // the gate, without having to change its password.
  if (!password_change_required && !privacy_required) return openSession(call, account, deviceName);
  const { challenge, expiresAt } = openChallenge(call.db, account, 'first_login', deviceName, call.now);
  return {
    password_change_required,
    privacy_required,
    message: 'Complete the first sign-in of your account to continue.',
    challenge,
    challenge_expires_at: expiresAt,
    action_url: null,
    user: { name: account.spoken_name },
  };
}

function* finishFirstLogin(call: PublicCall): Steps<unknown> {
  const { db, body, now } = call;
  const { challenge } = readFields(body, { challenge: text() });
  call.event.action = 'complete_first_login';
  const asked = challengeHolder(db, challenge, 'first_login', now);
  if (!asked) return refused(call, firstLoginExpired);
  const { account, deviceName } = asked;
  call.event.user_id = account.id;

  if (body.accept_privacy !== true)
    return refused(call, 'Accept the privacy notice to continue.', 'accept_privacy');
  const password = String(body.password ?? '');
  // Done before, and the reply was lost.
  if (!account.password_change_required && account.privacy_accepted_at) {
    // This way compares a password, so it uses up the tries of the challenge. Refused new
    // passwords further down don't, because they are no guesses.
    if (!countGuess(db, challenge)) return refused(call, firstLoginExpired);
    const matches = yield* outcomeOf(passwordMatches(password, account.password_hash));
    // Looked up after the comparison, because the challenge may have been closed while it ran.
    const isOpen = challengeHolder(db, challenge, 'first_login', now) !== null;
    return matches && isOpen
      ? finished(call, account, deviceName, challenge)
      : refused(call, firstLoginExpired);
  }
  // If only the consent is missing, the update below writes the same hash back.
  let password_hash = account.password_hash;
  if (account.password_change_required) {
    const problem = yield* newPasswordProblem(password, body.password_confirmation, account);
    if (problem) return refused(call, problem, 'password');
    password_hash = yield* outcomeOf(hashPassword(password));
    const holder = challengeHolder(db, challenge, 'first_login', now);
    // Pressed twice, or closed by the office.
    if (holder?.account.password_hash !== account.password_hash) return yield* finishFirstLogin(call);
  }
  // No step waits between the check above and this write, so no other request can change the
  // password in between.
  db.run(
    'UPDATE users SET password_hash = ?, password_change_required = 0, privacy_accepted_at = ? WHERE id = ?',
    [password_hash, now.toISOString(), account.id],
  );
  return finished(call, account, deviceName, challenge);
}

/**
 * Hands over the challenge that was just answered, so that it stays usable if this reply is lost.
 */
const finished = (call: PublicCall, account: Account, deviceName: string | null, challenge: string) => ({
  ...openSession(call, account, deviceName, challenge),
  credential_synchronization: noneConnected,
});

/**
 * Returns the problem as a message, or null if the password can be taken. The cheap checks come
 * first, and the comparison with the current password last. A missing confirmation counts as a
 * different one.
 */
export function* newPasswordProblem(
  password: string,
  confirmation: unknown,
  account: Account,
): Steps<string | null> {
  if (password.length > longestPassword || !isStrongEnough(password)) {
    return 'Use at least 8 characters with letters and numbers.';
  }
  if (password !== confirmation) return 'The two passwords are not the same.';
  return (yield* outcomeOf(passwordMatches(password, account.password_hash)))
    ? 'Choose a password that you have not used here.'
    : null;
}

/**
 * Closes the account's other challenges, so a sign-in that was begun elsewhere can't be finished
 * after this one. A first login names its own challenge to keep it; the other callers here name
 * none.
 */
export function openSession(call: PublicCall, account: Account, deviceName: string | null, answered = '') {
  // 32 random bytes give 43 characters. The token leaves only in this reply, and the table gets
  // its digest, so it can't be shown again later.
  const access_token = randomBytes(32).toString('base64url');
  closeChallenges(call.db, account.id, answered);
  call.db.run(
    `INSERT INTO tokens (token_hash, user_id, device_name, created_at, last_used_at)
     VALUES (:token, :user, :device, :now, :now)`,
    { token: digest(access_token), user: account.id, device: deviceName, now: call.now.toISOString() },
  );
  // Clearing out old rows is put off, since the reply doesn't depend on it.
  call.afterwards(() => {
    forgetEndedSessions(call.db, call.now);
    forgetOldFailures(call.db, call.now);
  });
  return {
    access_token,
    device_secret: renewDeviceSecret(call, account.id),
    text_key: account.text_key,
    user: userRecord(call.db, account, workModeOf(account)),
  };
}

/** Returned, not thrown: the attempt and its audit event stay. */
function refused(call: PublicCall, message: string, field?: string): Reply {
  call.event.details = message;
  return new Reply({ message, errors: field ? { [field]: [message] } : {} }, 422);
}

function selectWorkMode(call: Call) {
  const { account, workMode } = call.viewer;
  // Written only when the mode has changed, so that asking again in the same mode costs no update.
  // The next sign-in starts in the mode saved here.
  if (workMode !== account.active_work_mode) {
    call.db.run('UPDATE users SET active_work_mode = ? WHERE id = ?', [workMode, account.id]);
  }
  return currentUser(call);
}

function signOut(call: Call) {
  call.event.action = 'sign_out';
  endSession(call, call.viewer.tokenHash);
  return null;
}

/**
 * One bad entry refuses the whole list, and so do more than 100 entries. An empty list passes and
 * ends nothing.
 */
const digests: Check<string[]> = (value) => {
  const isDigest = (entry: unknown) => typeof entry === 'string' && /^[0-9a-f]{64}$/i.test(entry);
  return Array.isArray(value) && value.length <= 100 && value.every(isDigest)
    ? { value }
    : { problem: 'must be a list of digests' };
};

/** A device that signed out without connection has kept its token's digest only: that proves enough to end it. */
function endSessions(call: PublicCall) {
  call.event.action = 'sign_out_later';
  const sent = readFields(call.body, { digests });
  // Digests are accepted in capitals, too, but looked up in small letters, as they are stored.
  for (const hash of sent.digests) endSession(call, hash.toLowerCase());
  return null;
}

/**
 * The row stays and is only marked. A digest that no row has changes nothing, and the device gets
 * the same reply, so it can send its list again.
 */
function endSession({ db, now }: PublicCall, tokenHash: string): void {
  db.run('UPDATE tokens SET revoked_at = ? WHERE token_hash = ?', [now.toISOString(), tokenHash]);
}

/** The key stands beside the user's record, which devices keep and pages show. */
function currentSession(call: Call) {
  return { ...currentUser(call), text_key: call.viewer.account.text_key };
}

function currentUser({ db, viewer }: Call) {
  return { user: userRecord(db, viewer.account, viewer.workMode) };
}

function userRecord(db: Database, account: Account, workMode: string | null): AuthUser {
  // Role and rights follow from the mode as well as the account: an adviser in the parent mode is
  // shown as a parent.
  const { role, roles, capabilities, reach } = accountStanding(account, workMode);
  // One value fills two fields of the record: null means that there is no photo to ask for.
  const { photo } = ownPictures(db, account);
  return {
    id: account.id,
    name: account.spoken_name,
    firstname: account.firstname,
    lastname: account.lastname,
    username: account.username,
    email: account.email ?? undefined,
    role,
    roles,
    permissions: [...capabilities],
    school_id: account.school_id,
    school_name: db.get<{ name: string }>('SELECT name FROM schools WHERE id = ?', [account.school_id])?.name,
    student_id: account.student_id,
    teacher_id: account.teacher_id,
    is_adviser: reach.has('advisory'),
    access_state: account.access_state,
    active_work_mode: workMode,
    work_modes: workModesOf(account),
    sso_provider: account.sso_provider,
    profile_photo_ready: photo !== null,
    profile_photo_updated_at: photo,
  };
}
