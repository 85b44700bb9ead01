import { accountById } from '../app/accounts.ts';
import { openChallenge } from '../app/challenges.ts';
import { firstPassword } from '../app/learnerAccounts.ts';
import { hashPassword, noneConnected } from '../app/passwords.ts';
import { signOutEverywhere } from '../app/viewer.ts';
import { Reply, type Routes } from '../core/api.ts';
import { classListKeepers } from '../core/callers.ts';
import { upToDateBody } from '../core/changes.ts';
import { invalid, notFound } from '../core/errors.ts';
import { type Check, flag, optional, personName, readFields, text } from '../core/fields.ts';
import { type Call, pathId } from '../core/request.ts';
import { outcomeOf, type Steps } from '../core/steps.ts';
import { sendSchoolMail } from '../home/schoolMail.ts';
import { changedFields, editableSections, managesAll } from './learners.ts';
import { amongPresent } from './reach.ts';
import { placeOf } from './stays.ts';

/** The login of a person, and the name on it, as the office or the adviser corrects them. */
export const directoryAccountRoutes: Routes = {
  'POST /tavrel/students/:id/reset-password': classListKeepers(resetLearnerPassword),
  'PATCH /tavrel/students/:id/name': classListKeepers(renameLearner),
};

/** The learner, when the caller keeps the class list of the learner's section; the school's office also those without one. */
function requireOwnLearner(call: Call): number {
  const present = amongPresent(call);
  const { db, viewer } = present;
  const learner = pathId(call);
  const enrolled = placeOf(db, learner, viewer.school_year_id);
  const isOwn = enrolled
    ? editableSections(present).some(({ id }) => id === enrolled.section_id)
    : managesAll(viewer) &&
      db.get('SELECT 1 FROM learners WHERE id = ? AND school_id = ?', [learner, viewer.school_id]);
  if (!isOwn) throw notFound('This learner was not found among those whose records you keep.');
  return learner;
}

function resetLearnerPassword(call: Call): Steps<Reply> {
  const learner = requireOwnLearner(call);
  const account = call.db.get<{ id: number }>('SELECT id FROM users WHERE student_id = ?', [learner]);
  if (!account) throw notFound('This learner has no login account.');
  return resetPassword(call, account.id, true);
}

/** A temporary password, or for a learner the school's first one; the owner chooses another at the next sign-in. */
export function* resetPassword(call: Call, account: number, ofLearner: boolean): Steps<Reply> {
  const { db, body, now } = call;
  const { reset_to_initial } = readFields(body, { reset_to_initial: optional(flag, false) });
  const password = reset_to_initial && ofLearner ? firstPassword() : chosenPassword(body);
  if (!password) {
    throw invalid({ password: ['The school has set no first password. Type a temporary one.'] });
  }
  const password_hash = yield* outcomeOf(hashPassword(password));
  db.run('UPDATE users SET password_hash = ?, password_change_required = 1 WHERE id = ?', [
    password_hash,
    account,
  ]);
  signOutEverywhere(db, account, now);
  return new Reply({
    message: `Password reset successfully. ${mailWayIn(call, account)}`,
    data: { synchronization: noneConnected, quillet: { status: 'not_linked' } },
  });
}

const linkDays = 1;

/**
 * The owner gets a link to choose a password, which works once. The temporary one isn't in the mail: it stays good until
 * it is replaced, and that of learners is everyone's. A link doesn't stand in for the second step of a sign-in.
 */
function mailWayIn(call: Call, id: number): string {
  const { db, now, site, viewer } = call;
  const account = accountById(db, id, now);
  if (!account?.is_active) return 'No e-mail was sent: the account is not active.';
  const { email, username, spoken_name } = account;
  const hasLink = email && !account.mfa_code_hash;
  const { challenge } = hasLink
    ? openChallenge(db, account, 'first_login', null, now, linkDays * 24 * 60)
    : { challenge: '' };
  const unsent = sendSchoolMail(call, account.school_id ?? viewer.school_id, {
    to: email,
    subject: 'Your password was reset',
    paragraphs: [
      `${spoken_name}, your school has reset the password of your account. Your username is ${username}.`,
      hasLink
        ? 'Choose a password of your own by the link below. It works once, for a day. After that, sign in with the temporary password that your school gives you.'
        : 'Sign in with the temporary password that your school gives you, and choose one of your own.',
      'Did you not ask for this? Tell your school.',
    ],
    link: hasLink
      ? { label: 'Choose a password', address: `${site}/login#password=${challenge}` }
      : { label: 'Sign in', address: `${site}/login` },
  });
  return unsent
    ? `No e-mail was sent: ${unsent}. Tell ${spoken_name} the password yourself.`
    : `${email} gets an e-mail with ${hasLink ? 'a link to choose a new one' : 'the username'}.`;
}

/** A space at its end belongs to it: whoever signs in types it, too. */
const asTyped: Check<string> = (value) => {
  const checked = text(255)(value);
  return 'value' in checked ? { value: String(value) } : checked;
};

export function chosenPassword(body: Record<string, unknown>): string {
  const { password, password_confirmation } = readFields(body, {
    password: asTyped,
    password_confirmation: asTyped,
  });
  if (password.length < 12) throw invalid({ password: ['Use at least 12 characters.'] });
  if (password !== password_confirmation) {
    throw invalid({ password_confirmation: ['The two passwords are not the same.'] });
  }
  return password;
}

function renameLearner(call: Call): null {
  const { db } = call;
  const learner = requireOwnLearner(call);
  const former = db.get('SELECT firstname, middlename, lastname, suffix FROM learners WHERE id = ?', [
    learner,
  ]);
  const name = readFields(upToDateBody(call, former ?? {}), {
    firstname: personName(),
    middlename: optional(personName()),
    lastname: personName(),
    suffix: optional(personName(20)),
  });
  db.run(
    `UPDATE learners SET firstname = :firstname, middlename = :middlename, lastname = :lastname, suffix = :suffix
     WHERE id = :learner`,
    { ...name, learner },
  );
  call.event.details = changedFields(former ?? {}, name);
  return null;
}
