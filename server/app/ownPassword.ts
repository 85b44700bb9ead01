import { Reply } from '../core/api.ts';
import { unauthorized } from '../core/errors.ts';
import { readFields, text } from '../core/fields.ts';
import type { Call } from '../core/request.ts';
import { outcomeOf, type Steps } from '../core/steps.ts';
import { accountById } from './accounts.ts';
import { openTry } from './attempts.ts';
import { knownDevice } from './knownDevices.ts';
import { hashPassword, noneConnected, passwordMatches } from './passwords.ts';
import { longestPassword, newPasswordProblem } from './session.ts';
import { signOutEverywhere } from './viewer.ts';

/** Whoever finds a device signed in has as many guesses here as at the sign-in. */
export function* changeOwnPassword(call: Call): Steps<Reply> {
  const { db, body, viewer, now } = call;
  const { id } = viewer.account;
  call.event.action = 'change_own_password';
  const check = text(longestPassword);
  readFields(body, { current_password: check, password: check, password_confirmation: check });
  // As they were typed: a space at its end belongs to a password.
  const [current, password] = [String(body.current_password), String(body.password)];
  const account = accountById(db, id, now);
  if (!account) throw unauthorized();
  const { begin, wasRight } = openTry(call, { of: `password ${id}`, device: knownDevice(call, id) });
  const done = new Reply({
    message: 'Password changed.',
    data: { synchronization: noneConnected },
  });
  if (!(yield* outcomeOf(passwordMatches(current, account.password_hash, begin)))) {
    const isDone = yield* outcomeOf(passwordMatches(password, account.password_hash));
    if (!isDone) return refused(call, 'current_password', 'This is not your current password.');
    // Sent before, and the reply was lost.
    wasRight();
    return done;
  }
  wasRight();
  const problem = yield* newPasswordProblem(password, body.password_confirmation, account);
  if (problem) return refused(call, 'password', problem);
  const password_hash = yield* outcomeOf(hashPassword(password));
  const { changes } = db.run('UPDATE users SET password_hash = ? WHERE id = ? AND password_hash = ?', [
    password_hash,
    id,
    account.password_hash,
  ]);
  // Pressed twice, or the office has set another one meanwhile.
  if (!changes) return yield* changeOwnPassword(call);
  // Someone else may have known the former one.
  signOutEverywhere(db, id, now, viewer.tokenHash);
  return done;
}

/** Returned, not thrown: the counted attempt stays. */
function refused(call: Call, field: string, message: string): Reply {
  call.event.details = message;
  return new Reply({ message, errors: { [field]: [message] } }, 422);
}
