import { spokenName as nameOf } from '../../../src/app/personNames.ts';
import type { Call } from '../../core/request.ts';
import { sendSchoolMail, whyNoMail } from '../schoolMail.ts';
import { detailsOf, openedRecord, type Stored } from './requests.ts';

/** A request is answered at this address. */
const addressOf = (request: Stored) => detailsOf(request).google_email ?? detailsOf(request).email;

/** Whether a note reaches whoever has asked: by e-mail, in the account that they have, or at a declined sign-in. */
export function readsNote({ db }: Call, request: Stored): Record<Decided['decision'], boolean> {
  const { asks_to_move, request_type, school_id } = request;
  const approved = asks_to_move === 1 || whyNoMail(db, school_id, addressOf(request)) === null;
  return { approved, rejected: approved || request_type === 'teacher' };
}

export type Decided = { decision: 'approved' | 'rejected'; review_note: string | null };

/** Writes to whoever has asked for an account, and answers for the reviewer whether they know by now. */
export function mailDecision(call: Call, request: Stored, { decision, review_note }: Decided): string {
  const { request_type, school_id, school_name } = request;
  const details = detailsOf(request);
  const approved = decision === 'approved';
  const wayIn = details.google_email
    ? 'Sign in with Google.'
    : request_type === 'teacher'
      ? 'Sign in with this e-mail address and the password that you chose.'
      : `Sign in with the LRN ${request.identifier} and the first password that your school gives you.`;
  const unsent = sendSchoolMail(call, school_id, {
    to: addressOf(request),
    subject: approved ? 'Your registration was approved' : 'Your registration was declined',
    paragraphs: [
      `${school_name} has ${approved ? 'approved' : 'declined'} the registration of ${nameOf(details)}.`,
      ...(review_note ? [`The school says: ${review_note}`] : []),
      approved ? wayIn : 'You can register again when this is settled.',
    ],
    link: approved
      ? { label: 'Sign in', address: `${call.site}/login` }
      : { label: 'Register again', address: `${call.site}/register/${request_type}` },
  });
  if (approved) warnOwner(call, request);
  return unsent ? `No e-mail was sent: ${unsent}. Tell them yourself.` : 'They get an e-mail about it.';
}

/** Someone else may have asked for an account that opens this person's classes. */
function warnOwner(call: Call, request: Stored): void {
  const opens = openedRecord(request);
  if (!opens?.other_email) return;
  sendSchoolMail(call, request.school_id, {
    to: opens.email,
    subject: 'An account opens your records',
    paragraphs: [
      `${opens.full_name}, your school has approved an account that opens your records. Its e-mail address is ${detailsOf(request).email}.`,
      'Is this not your address? Tell your school at once.',
    ],
  });
}
