/*
 * Signs people in by a Google credential and lets learners register with one. Both POST routes
 * begin with personBehind, which looks the credential up in the persons handed to googleRoutes, so
 * email and name come from there and not from the request. A credential without an active account
 * is answered with a registration state; the client then posts it again with the form, and the
 * second route stores a pending account with its request and opens a session.
 */
import { type PublicRoutes, Reply } from '../core/api.ts';
import { invalid, RequestError } from '../core/errors.ts';
import { personName, readFields, text } from '../core/fields.ts';
import type { PublicCall } from '../core/request.ts';
import type { Account } from '../core/viewer.ts';
import { keepRequest, learnerRequest } from '../home/accounts/register.ts';
import { presentAccount } from './accounts.ts';
import { admit, inactiveAccount, openSession } from './session.ts';

/** The persons behind the Google credentials that a test hands over. Without any, Google sign-in is off. */
export type GooglePersons = Record<string, { email: string; firstname: string; lastname: string }>;

export function googleRoutes(persons: GooglePersons): PublicRoutes {
  const personBehind = (call: PublicCall) => {
    const { credential } = readFields(call.body, { credential: text(4_096) });
    // A credential such as "toString" would otherwise find a member that every plain object
    // inherits.
    const person = Object.hasOwn(persons, credential) ? persons[credential] : undefined;
    if (!person) throw new RequestError(422, 'Google sign-in is not available here.');
    // The names pass the same field checks as names that someone types.
    const name = readFields(person, { firstname: personName(), lastname: personName() });
    return { email: person.email, ...name, credential };
  };

  return {
    'GET /auth/google/config': () => ({ enabled: false, client_id: null }),

    'POST /auth/google': (call) => {
      const person = personBehind(call);
      call.event.action = 'sign_in_with_google';
      const account = call.db.get<Account>('SELECT * FROM users WHERE email = ? AND is_active = 1', [
        person.email,
      ]);
      if (account) {
        // The query looks at the stored flag only. presentAccount works out the state as of now,
        // and may still find the account inactive.
        const present = presentAccount(call.db, account, call.now);
        if (!present.is_active) throw new RequestError(422, inactiveAccount);
        return admit(call, present, null);
      }
      const message = 'Complete your student registration to continue.';
      return new Reply({ data: { state: 'google_student_registration', ...person }, message });
    },

    /** The credential comes again with the registration: only its owner may register under that address. */
    'POST /auth/google/student': (call) => {
      const person = personBehind(call);
      call.event.action = 'register_google_student';
      const message = 'Your request was sent to your adviser.';
      // A new account gets the address as its username too, so one that has it in either column
      // stands in the way.
      const known = call.db.get<Account>('SELECT * FROM users WHERE email = :email OR username = :email', {
        email: person.email,
      });
      // Sent before, and the reply was lost.
      if (known?.sso_provider === 'google' && known.access_state === 'pending_approval') {
        // A repeated request gets a session for the pending account and adds no second user or
        // request.
        return new Reply({ data: openSession(call, known, null), message });
      }
      if (known) throw invalid({ email: ['This Google account is already registered.'] });
      const request = learnerRequest(call);
      // A Reply instead of a request goes out as it is. This comes before the INSERT, so no
      // account is left without a request.
      if (request instanceof Reply) return request;
      const { id } = call.db.run(
        `INSERT INTO users (username, email, password_hash, firstname, lastname, role, access_state,
           privacy_accepted_at, sso_provider)
         VALUES (:email, :email, '', :firstname, :lastname, 'student', 'pending_approval', :now, 'google')`,
        {
          email: person.email,
          firstname: person.firstname,
          lastname: person.lastname,
          now: call.now.toISOString(),
        },
      );
      const account = call.db.get<Account>('SELECT * FROM users WHERE id = ?', [id]);
      if (!account) throw new Error('The new account is missing.');
      // google_email is set after the spread, so a value sent under that name in the details can't
      // replace the proven address.
      keepRequest(call, {
        ...request,
        user_id: id,
        details: { ...request.details, google_email: person.email },
      });
      return new Reply({ data: openSession(call, account, null), message });
    },
  };
}
