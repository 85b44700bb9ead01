/*
 * Turns a reviewer's decision on a waiting registration into records and accounts.
 * decideRegistration takes the request from those within the reviewer's scope. An approval then
 * passes the checks on what was read and which learner is meant, and goes on to admitLearner or
 * admitTeacher. Only after that is the row marked as decided, since the later steps count on it:
 * password hashes are cleared for decided rows alone, and a waiting account goes once its request
 * no longer points to it. The `request` object keeps the values from before that update, so they
 * can still be used for messages and clean-up.
 */
import { spokenName as nameOf } from '../../../src/app/personNames.ts';
import { accountById } from '../../app/accounts.ts';
import { createLearnerAccount, remarkOnPassword } from '../../app/learnerAccounts.ts';
import { notify } from '../../app/notify.ts';
import { Reply } from '../../core/api.ts';
import { requireSeen } from '../../core/changes.ts';
import { manilaDate } from '../../core/clock.ts';
import { invalid, notFound, overtaken } from '../../core/errors.ts';
import { oneOf, optional, readFields, text } from '../../core/fields.ts';
import { type Call, pathId } from '../../core/request.ts';
import { tellOfAdvisoryClasses } from '../../directory/adviserNews.ts';
import { designationKeyOf, replaceDesignations } from '../../directory/governance.ts';
import { insertLearner, requireBorn } from '../../directory/learners.ts';
import { enroll, laterFirstDay } from '../../directory/placement.ts';
import { isPrincipal } from '../../directory/schoolHeads.ts';
import { yearSpan } from '../../scheduling/yearLimits.ts';
import { type Decided, mailDecision } from './decisionMail.ts';
import { withRightLearner } from './likelyLearners.ts';
import { settleRequest } from './requestNotices.ts';
import { detailsOf, pendingInScope, type Stored, staysInClass } from './requests.ts';
import { placeText, tellOfApproval } from './sectionChange.ts';
import { requestsInScope } from './shownRequests.ts';

export function decideRegistration(call: Call): Reply {
  const { db, body, now, viewer } = call;
  const id = pathId(call);
  const { decision, review_note } = readFields(body, {
    decision: oneOf('approved', 'rejected'),
    review_note: optional(text(1_000)),
  });
  // The lookup covers only pending requests that this reviewer may decide, so a miss has several
  // causes, told apart below. No row at all means that it was withdrawn. A row that is still
  // pending lies outside the reviewer's scope, and is answered as if it didn't exist. A decided
  // row without `reviewed_by` was replaced by a correction, since `withdraw` sets the status and
  // the time but no reviewer.
  const found = pendingInScope(call).find((pending) => pending.id === id);
  if (!found) {
    const decided = db.get<{ status: string; reviewed_by: number | null }>(
      'SELECT status, reviewed_by FROM registration_requests WHERE id = ?',
      [id],
    );
    if (!decided) throw overtaken('The learner has withdrawn this request, or asks for another section now.');
    if (decided.status === 'pending') throw notFound();
    throw overtaken(
      decided.reviewed_by
        ? 'A colleague has decided on this registration already.'
        : 'This registration was corrected meanwhile. Decide on the new one in the list.',
    );
  }
  // Declining opens no record, so it needs neither this check nor the choice of a learner.
  if (decision === 'approved') requireReadRecord(call, id);
  // The result may carry another LRN than `found`, which keeps the one that was typed. The reply
  // compares the two further down.
  const request = decision === 'approved' ? withRightLearner(call, found) : found;
  const person = nameOf(detailsOf(request));
  let admitted: Admitted = {};
  if (decision === 'approved') {
    if (request.request_type === 'student') admitted = admitLearner(call, request);
    else admitTeacher(call, request);
  }
  // `user_id` is cleared in the row only. `request.user_id` still has the number, by which the
  // waiting account is removed and the reply worded.
  db.run(
    `UPDATE registration_requests SET status = :decision, review_note = :review_note, reviewed_by = :reviewer,
       reviewed_at = :now, user_id = NULL WHERE id = :id`,
    { decision, review_note, reviewer: viewer.account.id, now: now.toISOString(), id },
  );
  forgetPasswords(call, request, decision);
  if (decision === 'rejected' && request.user_id) removeWaitingAccount(call, request.user_id);
  settleRequest(call, request);
  call.event.details = `${person}: ${decision}`;
  // A section change concerns a learner who is known already, so it is answered with a
  // notification and skips the mail about a new account.
  if (request.asks_to_move) {
    return new Reply({ message: tellMoved(call, request, { decision, review_note }, admitted.laterDay) });
  }
  const told = mailDecision(call, request, { decision, review_note });
  if (decision === 'rejected') {
    return new Reply({ message: `The registration of ${person} was rejected. ${told}` });
  }
  // Whoever registered with an account of their own needs no first password from the school. For
  // teachers `admitted` stays empty, so this is falsy and drops out of the reply.
  const passwordRemark = !request.user_id && admitted.learner && remarkOnPassword(db, admitted.learner);
  const lrn =
    request.identifier === found.identifier ? '' : `, with the LRN on record: ${request.identifier}`;
  // Parts that don't apply are false, null or undefined and are filtered out before joining. With
  // a password remark the person isn't said to be able to sign in yet.
  const sentences = [
    passwordRemark
      ? `${person} is ${admitted.isTooLate ? 'on record' : 'enrolled'}.`
      : `${person} can sign in now${lrn}.`,
    // The list of learners names them from then on.
    admitted.isTooLate && 'That school year is over: take them into a class of the new one.',
    passwordRemark,
    isHead(detailsOf(request)) && `If this is the new ${schoolHead}, enter the designation under “Teachers”.`,
    told,
  ];
  return new Reply({ message: sentences.filter(Boolean).join(' ') });
}

/** The record that an account opens may have been added or corrected while the reviewer read of none, or of another. */
function requireReadRecord(call: Call, id: number): void {
  // The list is worked out afresh, and just the fields that tell whose record is opened, or who
  // else it might be, are handed on for comparison. A request that has dropped out of the list
  // gives undefined for each of them.
  const { opens, enrolls_again, stays_in_class, namesakes, likely_learners } =
    requestsInScope(call).find((request) => request.id === id) ?? {};
  requireSeen(call, { opens, enrolls_again, stays_in_class, namesakes, likely_learners });
}

/** With a declined one its owner still learns at the sign-in what became of it, for some months. */
function forgetPasswords({ db, now }: Call, request: Stored, decision: Decided['decision']): void {
  // The row must be decided before this runs, as pending ones are left alone. Cleared are the
  // hashes of requests decided more than 90 days ago, and of other decided ones with the same type
  // and number. This request loses its own only when approved. Both times are ISO strings in UTC,
  // so comparing them as text compares them in time.
  const { id, request_type, identifier } = request;
  db.run(
    `UPDATE registration_requests SET password_hash = NULL
     WHERE status <> 'pending' AND (reviewed_at < :long_ago
       OR (request_type = :request_type AND identifier = :identifier AND (id <> :id OR :decision = 'approved')))`,
    {
      id,
      request_type,
      identifier,
      decision,
      long_ago: new Date(now.getTime() - 90 * 24 * 3_600_000).toISOString(),
    },
  );
}

/** Tells the learner what became of the section change, and answers it for the reviewer. */
function tellMoved(
  call: Call,
  request: Stored,
  { decision, review_note }: Decided,
  laterDay: Admitted['laterDay'],
): string {
  // The same `laterDay` goes into the learner's message and the reviewer's answer, so both name
  // the same first day.
  const { student_id: learner, section_name } = request;
  const person = nameOf(detailsOf(request));
  if (decision === 'approved') {
    tellOfApproval(call, { learner, section_name, laterDay }, review_note);
    return `${person} is ${placeText({ section_name, laterDay })}.`;
  }
  const title = `You were not moved to ${section_name}`;
  const body = review_note ?? 'Your school has declined your request.';
  notify(call, { learner }, { title, body, path: '/settings/profile' });
  return `The section change of ${person} was declined.`;
}

/** `laterDay` is the first day in the class if that is yet to come. */
type Admitted = { learner?: number; laterDay?: string | null; isTooLate?: boolean };

/** Whoever comes after the school year's end wasn't there, and is in no class by it. */
function admitLearner(call: Call, request: Stored): Admitted {
  // The steps build on each other: the learner's record must exist before a place in a class, the
  // contact details or an account can refer to it.
  const { db } = call;
  const { school_id, section_id, school_year_id, user_id } = request;
  if (!section_id || !school_year_id) throw notFound('The requested section was not found.');
  const details = detailsOf(request);
  // The helpers get the school and year of the request, whatever year the reviewer is looking at.
  const atSchool = { ...call, viewer: { ...call.viewer, school_id, school_year_id } };
  const sex = details.sex === 'M' ? 'Male' : 'Female';
  // Only a new record takes its birthdate from the form. A learner on record keeps the one stored
  // there.
  if (!request.student_id) {
    const wayOut = 'Decline the request, and ask for the right birthdate in the note.';
    requireBorn(details.birthdate ?? '', call.now, 'decision', wayOut);
  }
  const learner = request.student_id ?? insertLearner({ ...atSchool, body: { ...details, sex } });
  // Someone who is in the requested class already isn't enrolled again. With section 7 both
  // present and requested, `has_left` 0 gives false, while `has_left` 1 gives true and they come
  // back.
  const isElsewhere = request.present_section_id !== section_id || Boolean(request.has_left);
  const comes = isElsewhere && !staysInClass(request);
  const laterDay = comes ? laterFirstDay(atSchool, learner, section_id) : null;
  // Dates are compared as text, year first. With an end of 2028-04-07, an approval on that day
  // still enrolls, and one on 2028-04-08 is too late. A later first day counts instead of today if
  // there is one.
  const isTooLate = comes && (laterDay ?? manilaDate(call.now)) > yearSpan(db, school_year_id).end;
  // For a move there would be nothing left to approve. A newcomer still gets a record and an
  // account, without a place in the class.
  if (isTooLate && request.asks_to_move) {
    throw invalid({
      decision: ['The school year is over: nobody changes class any more. Decline the request.'],
    });
  }
  // A closed section stands in the way only if somebody is to be enrolled in it.
  if (comes && !isTooLate) {
    if (request.section_closed) {
      throw invalid({
        decision: [
          `${request.section_name} was closed. Decline the request, and name another class in the note.`,
        ],
      });
    }
    const enrollment_status = details.registration_type === 'transferred' ? 'transferred_in' : 'enrolled';
    enroll(atSchool, learner, { section_id, enrollment_status, enrollment_date: laterDay }, 'decision');
  }
  // The form fills gaps only: contact details that the record has already are kept.
  db.run(
    'UPDATE learners SET contact_number = COALESCE(contact_number, ?), email = COALESCE(email, ?) WHERE id = ?',
    [details.contact_number, details.email, learner],
  );
  // The account from the registration is opened and tied to the learner. Its names and birthdate
  // come from the record, which may differ from what was typed.
  if (user_id) {
    db.run(
      `UPDATE users SET access_state = 'active', role = 'student', school_id = :school_id, student_id = l.id,
         firstname = l.firstname, middlename = l.middlename, lastname = l.lastname, suffix = l.suffix,
         birthdate = l.birthdate
       FROM learners l WHERE l.id = :learner AND users.id = :user_id`,
      { school_id, learner, user_id },
    );
  } else if (!db.get('SELECT 1 FROM users WHERE student_id = ?', [learner])) {
    // Reached only if no account belongs to the learner, so approving a known learner makes no
    // second one.
    createLearnerAccount(db, learner);
  }
  return { learner, laterDay, isTooLate };
}

/** Papers name whoever is designated so, or has the position: the office appoints them, not a form that anyone may fill in. */
const schoolHead = 'School Principal';
/**
 * Either field is enough for the reminder to the reviewer, since people may enter the office in
 * one or the other.
 */
const isHead = ({ designation, position }: ReturnType<typeof detailsOf>) =>
  designation === schoolHead || isPrincipal(position);

/**
 * A new account has the rights of a teacher, whatever position was entered: more is given by hand. Classes may be
 * planned at once, in Junior and Senior High, until the office says where.
 */
function admitTeacher(call: Call, request: Stored): void {
  // The teacher's record comes first, because the account copies its names and school from there.
  const { db, now } = call;
  const { school_id, password_hash, identifier } = request;
  const { designation, position: entered, ...details } = detailsOf(request);
  const position = isPrincipal(entered) ? null : (entered ?? null);
  // One employee has one account. A record that is yet to be inserted can't have any, so it isn't
  // asked about.
  if (request.teacher_id && db.get('SELECT 1 FROM users WHERE teacher_id = ?', [request.teacher_id])) {
    throw invalid({ decision: ['This employee has an account already.'] });
  }
  const { firstname, middlename, lastname, suffix, email, contact_number } = details;
  // The address becomes both username and e-mail address of the new account, so it must be free in
  // both columns.
  if (db.get('SELECT 1 FROM users WHERE email = :email OR username = :email', { email })) {
    throw invalid({ decision: [`Someone else signs in with ${email} by now.`] });
  }
  const person = { firstname, middlename, lastname, suffix, email };
  // An employee on record stays as the office entered them. What the form says goes only into a
  // new record, with the request's number as `employee_id`.
  const teacher =
    request.teacher_id ??
    db.run(
      `INSERT INTO teachers (school_id, employee_id, firstname, middlename, lastname, suffix, email, contact_number,
         position, program_pool)
       VALUES (:school_id, :identifier, :firstname, :middlename, :lastname, :suffix, :email, :contact_number,
         :position, 'both')`,
      { ...person, school_id, identifier, contact_number, position },
    ).id;
  // Designations are replaced as a whole, so this is left out for an employee on record, who would
  // lose those given by the office.
  if (!request.teacher_id && designation && designation !== schoolHead) {
    replaceDesignations(db, teacher, [{ key: designationKeyOf(designation), name: designation }]);
  }
  // The request's hash is used as it is, so the password chosen at registration works. The privacy
  // notice counts as accepted when the request was made, not when it was approved.
  const account = db.run(
    `INSERT INTO users (username, email, password_hash, firstname, middlename, lastname, suffix, role, school_id,
       teacher_id, privacy_accepted_at)
     SELECT :email, :email, :password_hash, firstname, middlename, lastname, suffix, 'subject_teacher', school_id, id,
       :accepted FROM teachers WHERE id = :teacher`,
    { email, password_hash, teacher, accepted: request.created_at },
  );
  // Whether the account is active is asked by its number, so this can only follow the insert.
  if (!accountById(db, account.id, now)?.is_active) {
    throw invalid({ decision: ['This employee has left, as the personnel record says. Correct it first.'] });
  }
  tellOfAdvisoryClasses(call, teacher);
}

/** It has opened nothing yet, and its owner may register again. */
function removeWaitingAccount({ db }: Call, user: number): void {
  // Rows that refer to the account go before the account itself.
  for (const table of ['tokens', 'known_devices', 'challenges', 'notifications']) {
    db.run(`DELETE FROM ${table} WHERE user_id = ?`, [user]);
  }
  // The condition keeps an account that has been opened in the meantime.
  db.run("DELETE FROM users WHERE id = ? AND access_state = 'pending_approval'", [user]);
}
