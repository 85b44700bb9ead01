import { surnameOrNone } from '../../../src/app/personNames.ts';
import { plainText } from '../../../src/app/textSearch.ts';
import { givenName } from '../../app/samePerson.ts';
import type { Database } from '../../core/database.ts';
import type { PublicCall } from '../../core/request.ts';
import { settleRequest } from './requestNotices.ts';
import { type Details, detailsOf, type Stored } from './requests.ts';

export type Waiting = Pick<
  Stored,
  'id' | 'request_type' | 'identifier' | 'school_id' | 'section_id' | 'details' | 'password_hash' | 'user_id'
>;

/** Why a request with the number of a waiting one isn't taken for its correction. */
export const notOwn = {
  student:
    'A registration with this LRN waits for approval already. To correct its school or class, enter the same name, birthdate and e-mail address. For the rest, ask your school.',
  teacher:
    'A registration with this number waits for approval already. To correct it, enter the same password, or ask your school.',
};

/** The requests that this one may correct: that of the same number, and the newest one by the same address. */
export const waitingLike = (
  db: Database,
  { request_type, identifier, details }: Pick<Waiting, 'request_type' | 'identifier'> & { details: Details },
) =>
  db.all<Waiting>(
    `SELECT * FROM registration_requests WHERE status = 'pending' AND request_type = :request_type
       AND (identifier = :identifier OR (request_type = 'teacher' AND details ->> 'email' = :email))
     ORDER BY identifier = :identifier DESC, id DESC LIMIT 2`,
    { request_type, identifier, email: details.email },
  );

/** Where a form has no field for it, "Jr." is often written behind the last name. */
const plainName = (name: string) => plainText(surnameOrNone(name)).replace(/ (jr|sr|ii|iii|iv)$/, '');

export const isSameName = (one = '', other = '') => plainName(one) === plainName(other);

/**
 * Staff show by the password whose request it is. Learners have none yet: what they must know to register at all is enough
 * for another class, but not for another e-mail address, where the way into the account may be sent.
 */
export function isOfLearner(waiting: Waiting, details: Details): boolean {
  const former = detailsOf(waiting);
  return (
    waiting.user_id === null &&
    !details.google_email &&
    isSameName(givenName(former.firstname), givenName(details.firstname)) &&
    isSameName(former.lastname, details.lastname) &&
    former.birthdate === details.birthdate &&
    former.email === details.email
  );
}

/** Its place is taken by a new one, not changed: nobody approves what they haven't read. */
export function withdraw(call: PublicCall, request: Waiting): void {
  call.db.run(
    `UPDATE registration_requests SET status = 'rejected', reviewed_at = ?, password_hash = NULL WHERE id = ?`,
    [call.now.toISOString(), request.id],
  );
  settleRequest(call, request);
}
