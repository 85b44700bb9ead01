/*
 * Takes requests for an account from people who have none and keeps them in registration_requests
 * until a reviewer decides. Learners and teachers each have their own checks of form and record,
 * and both end in keepRequest, which stores the request, withdraws the person's earlier ones and
 * tells the reviewers. A learner is recognized by LRN, last name and birthdate, a teacher by the
 * password chosen the first time. Nothing here creates an account or a record.
 */
import { countFailure, countRegistration, openTry, refuseWhileWaiting } from '../../app/attempts.ts';
import { firstPasswordHash } from '../../app/learnerAccounts.ts';
import { hashPassword, isStrongEnough, passwordMatches } from '../../app/passwords.ts';
import { type PublicRoutes, Reply } from '../../core/api.ts';
import { invalid } from '../../core/errors.ts';
import {
  type Check,
  date,
  emailAddress,
  id,
  oneOf,
  optional,
  personName,
  readFields,
  text,
} from '../../core/fields.ts';
import type { PublicCall } from '../../core/request.ts';
import { outcomeOf, type Steps } from '../../core/steps.ts';
import { requireBorn } from '../../directory/learners.ts';
import { designations, options, positions, schoolsOfDistrict, sectionsOfSchool } from './choices.ts';
import { isOfLearner, isSameName, notOwn, type Waiting, waitingLike, withdraw } from './corrections.ts';
import { type Details, tellReviewers } from './requests.ts';

/** For people without an account: what they choose from, and the request for one. */
export const publicRegistrationRoutes: PublicRoutes = {
  'GET /registration/options': options,
  'GET /catalog/schools': schoolsOfDistrict,
  'GET /catalog/sections/public': sectionsOfSchool,
  'POST /registration/student': registerLearner,
  'POST /registration/teacher': registerTeacher,
};

/**
 * Takes strings alone, so zeros in front survive: with a length of 7, '0990017' passes, while the
 * number 4990017 and a string of 8 digits don't.
 */
const digits =
  (length: number): Check<string> =>
  (value) =>
    typeof value === 'string' && new RegExp(`^\\d{${length}}$`).test(value)
      ? { value }
      : { problem: `must have ${length} digits` };

const person = {
  firstname: personName(),
  middlename: optional(personName()),
  lastname: personName(),
  suffix: optional(personName(20)),
  contact_number: optional(text(50)),
};

/**
 * Compares with true itself; the string 'true' or a 1 is no consent.
 */
function requireConsent({ body }: PublicCall): void {
  if (body.accept_privacy !== true) {
    throw invalid({ accept_privacy: ['Accept the privacy notice to continue.'] });
  }
}

function registerLearner(call: PublicCall): Reply {
  const request = learnerRequest(call);
  // A Reply is a refusal and goes out unchanged. Learners choose no password here: the request
  // gets the hash of the school's first one, or none if there is none.
  return request instanceof Reply
    ? request
    : keepRequest(call, { ...request, password_hash: firstPasswordHash() || undefined });
}

/** What a learner asks for, or why that can't be. */
export function learnerRequest(call: PublicCall): Request | Reply {
  const { db, body, now } = call;
  requireConsent(call);
  // School and class have columns of their own. What remains in `details` is stored as one JSON
  // text.
  const { section_id, school_id, ...details } = readFields(body, {
    lrn: digits(12),
    ...person,
    sex: oneOf('M', 'F'),
    birthdate: date,
    email: optional(emailAddress),
    school_id: id,
    section_id: id,
    registration_type: oneOf('continuing', 'transferred', 'new'),
    note: optional(text(1_000)),
  });
  requireBorn(details.birthdate, now);
  // One query for the pair, so a class of another school fails just like a closed one or one of
  // last year.
  const isOffered = db.get(
    `SELECT 1 FROM sections WHERE id = ? AND school_id = ? AND is_active = 1
       AND school_year_id = (SELECT id FROM school_years WHERE is_current = 1)`,
    [section_id, school_id],
  );
  if (!isOffered) throw invalid({ section_id: ['Choose a class of this school year.'] });

  // Comes after the checks of the form, so a request with a faulty field isn't counted.
  countRegistration(call);
  const tried = { of: `registration ${details.lrn}`, device: null };
  // Failures are kept under the LRN. The wait is checked before the record is read, so during it
  // even a right guess gets no answer.
  refuseWhileWaiting(call, tried);
  const known = db.get<{ id: number; lastname: string; birthdate: string; school_id: number }>(
    'SELECT id, lastname, birthdate, school_id FROM learners WHERE lrn = ?',
    [details.lrn],
  );
  // Whoever guesses learns nothing of the learner, and soon has to wait. Returned, not thrown: the count stays.
  if (known && (known.birthdate !== details.birthdate || !isSameName(known.lastname, details.lastname))) {
    countFailure(call, tried);
    return refused(
      'lrn',
      'The LRN, the last name and the birthdate don’t belong together. Check them, or ask your school.',
    );
  }
  // From here on last name and birthdate have matched, so this and the next message tell of the
  // record only to somebody who knows both.
  if (known && known.school_id !== school_id) {
    throw invalid({ school_id: ['Your record is at another school. Ask the registrar for the transfer.'] });
  }
  if (known && db.get('SELECT 1 FROM users WHERE student_id = ?', [known.id])) {
    throw invalid({
      lrn: ['This learner has an account already. Sign in with the LRN, or ask your adviser.'],
    });
  }
  // An LRN that isn't on record skips the three checks above, as newcomers register as well.
  return { request_type: 'student', identifier: details.lrn, school_id, section_id, details };
}

/**
 * A setting that is missing or holds only spaces gives way to the default. It is read at each
 * call.
 */
const staffMailDomain = () => process.env.VITE_STAFF_MAIL_DOMAIN?.trim() || 'morvad.example';

/**
 * Runs in steps, because comparing and hashing passwords takes time. Other requests may be stored
 * or withdrawn meanwhile, hence the second look at the waiting ones before this one is kept.
 */
function* registerTeacher(call: PublicCall): Steps<Reply> {
  const { db, body } = call;
  requireConsent(call);
  const { school_id, employee_id, ...details } = readFields(body, {
    ...person,
    email: emailAddress,
    employee_id: digits(7),
    position: oneOf(...positions),
    designation: optional(oneOf(...designations)),
    school_id: id,
  });
  const email = details.email.toLowerCase();
  // The @ belongs to the comparison: with the default domain, an address at notmorvad.example
  // doesn't pass.
  if (!email.endsWith(`@${staffMailDomain()}`)) {
    throw invalid({ email: [`Use your e-mail address at ${staffMailDomain()}.`] });
  }
  const password = typeof body.password === 'string' ? body.password : '';
  if (!isStrongEnough(password) || password.length > 128) {
    throw invalid({ password: ['Use at least 8 characters with letters and numbers.'] });
  }
  if (password !== body.password_confirmation) {
    throw invalid({ password_confirmation: ['The two passwords are not the same.'] });
  }
  if (!db.get('SELECT 1 FROM schools WHERE id = ? AND is_active = 1', [school_id])) {
    throw invalid({ school_id: ['Choose a school from the list.'] });
  }
  // Looks among usernames too, as the address is what the teacher will sign in with.
  if (db.get('SELECT 1 FROM users WHERE email = :email OR username = :email', { email })) {
    throw invalid({ email: ['This e-mail address has an account already.'] });
  }
  const known = db.get<{ lastname: string; school_id: number; has_account: number }>(
    `SELECT lastname, school_id, EXISTS (SELECT 1 FROM users u WHERE u.teacher_id = t.id) AS has_account
     FROM teachers t WHERE employee_id = ?`,
    [employee_id],
  );
  if (known?.has_account) throw invalid({ employee_id: ['This employee has an account already.'] });
  // An employee ID that is on record needs the same school and last name. One that isn't on record
  // passes, and the reviewer sees to it.
  if (known && (known.school_id !== school_id || !isSameName(known.lastname, details.lastname))) {
    throw invalid({
      employee_id: ['This employee ID is on record under another name or school. Ask your school.'],
    });
  }
  countRegistration(call);
  const asked = {
    request_type: 'teacher',
    identifier: employee_id,
    details: { ...details, email },
  } as const;
  const former = waitingLike(db, asked);
  const waiting = former.find(({ identifier }) => identifier === employee_id);
  // A try is opened only if a request with this employee ID waits. It is reported as right once
  // the password has proved to be that request's.
  const attempt = waiting && openTry(call, { of: `registration ${employee_id}`, device: null });
  const own: Waiting[] = [];
  for (const one of former) {
    if (yield* outcomeOf(passwordMatches(password, one.password_hash ?? '', attempt?.begin))) own.push(one);
  }
  if (waiting && own.includes(waiting)) attempt?.wasRight();
  // Those in `own` have matched this password, so the first one's hash serves again and no new one
  // is computed.
  const password_hash = own[0]?.password_hash ?? (yield* outcomeOf(hashPassword(password)));
  // Pressed twice.
  if (idsOf(waitingLike(db, asked)) !== idsOf(former)) return yield* registerTeacher(call);
  // Passes `own` along, as the default of keepRequest recognizes learners and not passwords.
  return keepRequest(call, { ...asked, school_id, section_id: null, password_hash }, own);
}

/**
 * Joined to a text such as '3,7', since two arrays are never equal by themselves. If the text has
 * changed during the password work, registerTeacher starts over with the new list.
 */
const idsOf = (requests: Waiting[]) => requests.map(({ id }) => id).join();

/**
 * Within this module the name hides the global Request of the fetch API. The class is null for
 * teachers.
 */
type Request = {
  request_type: 'student' | 'teacher';
  identifier: string;
  school_id: number;
  section_id: number | null;
  details: Details;
  /** Of a teacher, or the school's first one for learners. */
  password_hash?: string;
  /** The account that waits with it. */
  user_id?: number;
};

const received = {
  student:
    'Your adviser or school head reviews your request. Once it is approved, you can sign in with your LRN. To correct the school or class, register again.',
  teacher:
    'Your principal or an authorized administrator reviews your request. Once it is approved, you can sign in with your e-mail address and your password. To correct something, register again with the same password.',
};

/**
 * The same request again is the first one, whose reply was lost. Another one by the same person takes its place: `own` are
 * the waiting ones whose password the person knows, or a learner's own.
 */
export function keepRequest(
  call: PublicCall,
  { details, ...request }: Request,
  own = waitingLike(call.db, { ...request, details }).filter((one) => isOfLearner(one, details)),
): Reply {
  const { db, now } = call;
  const { request_type, identifier } = request;
  const done = new Reply({ message: received[request_type] });
  const text = JSON.stringify(details);
  const waiting = waitingLike(db, { ...request, details }).find((one) => one.identifier === identifier);
  // Someone else's waiting request under the same number is neither replaced nor repeated; the
  // error goes to the field of that number.
  if (waiting && !own.some(({ id }) => id === waiting.id)) {
    throw invalid({ [request_type === 'student' ? 'lrn' : 'employee_id']: [notOwn[request_type]] });
  }
  // The details are compared as JSON text, so the order of the keys counts along with the values.
  // A teacher's password isn't compared, as `own` has settled that.
  const isSame =
    waiting?.details === text &&
    waiting.school_id === request.school_id &&
    waiting.section_id === request.section_id;
  if (isSame) return done;
  // Earlier requests go before the new one comes, so a reviewer doesn't find two by the same
  // person. A request that is the same has returned already and causes no second notice.
  for (const former of own) withdraw(call, former);
  const { id } = db.run(
    `INSERT INTO registration_requests (request_type, identifier, school_id, section_id, details, password_hash, user_id, created_at)
     VALUES (:request_type, :identifier, :school_id, :section_id, :details, :password_hash, :user_id, :now)`,
    {
      ...request,
      user_id: request.user_id ?? null,
      details: text,
      password_hash: request.password_hash ?? null,
      now: now.toISOString(),
    },
  );
  call.event.subject_id = String(id);
  call.event.school_id = request.school_id;
  tellReviewers(call, id);
  return done;
}

const refused = (field: string, message: string) =>
  new Reply({ message, errors: { [field]: [message] } }, 422);
