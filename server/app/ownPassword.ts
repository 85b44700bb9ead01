import { Reply } from '../core/api.ts';
import { readFields, text } from '../core/fields.ts';
import type { Call } from '../core/request.ts';
import { countFailure, forgetFailures, refuseWhileWaiting } from './attempts.ts';
import { knownDevice } from './knownDevices.ts';
import { hashPassword, passwordMatches } from './passwords.ts';
import { longestPassword, newPasswordProblem } from './session.ts';

/** Whoever finds a device signed in has as many guesses here as at the sign-in. */
export function changeOwnPassword(call: Call): Reply {
  const { db, body, viewer } = call;
  const { account } = viewer;
  call.event.action = 'change_own_password';
  const check = text(longestPassword);
  readFields(body, { current_password: check, password: check, password_confirmation: check });
  // As they were typed: a space at its end belongs to a password.
  const [current, password] = [String(body.current_password), String(body.password)];
  const tried = { of: `password ${account.id}`, device: knownDevice(call, account.id) };
  refuseWhileWaiting(call, tried);
  const done = new Reply({
    message: 'Password changed and synchronized to connected systems.',
    data: { synchronization: { complete: true } },
  });
  if (!passwordMatches(current, account.password_hash)) {
    // Sent before, and the reply was lost.
    if (passwordMatches(password, account.password_hash)) return done;
    countFailure(call, tried);
    return refused(call, 'current_password', 'This is not your current password.');
  }
  forgetFailures(call, tried);
  const problem = newPasswordProblem(password, body.password_confirmation, account);
  if (problem) return refused(call, 'password', problem);
  db.run('UPDATE users SET password_hash = ? WHERE id = ?', [hashPassword(password), account.id]);
  return done;
}

/** Returned, not thrown: the counted attempt stays. */
function refused(call: Call, field: string, message: string): Reply {
  call.event.details = message;
  return new Reply({ message, errors: { [field]: [message] } }, 422);
}
