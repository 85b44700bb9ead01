/*
 * Ties an account to the record of its person: a teacher's, a learner's or a parent's.
 * joinPersonRecord reads the account, picks the kind of record from its roles and leaves the
 * search to joinTeacher, joinLearner or joinParent. The answer is an OpenedRecord that says whose
 * record it opens or why it opens none, or null where there is nothing to tell. Doubts about who
 * is meant are thrown as errors of one field, so the form can show what to correct. A record that
 * has an account already is not given to a second one.
 */
import { partOrNone, spokenName } from '../../../src/app/personNames.ts';
import { plainText } from '../../../src/app/textSearch.ts';
import { pronounsOf } from '../../../src/family/pronouns.ts';
import type { OpenedRecord } from '../../../src/home/accounts/records.ts';
import { heldRoles } from '../../app/accounts.ts';
import { openLearnerRecord } from '../../app/learnerAccounts.ts';
import { openParentRecord, parentsFor } from '../../app/parentAccounts.ts';
import { readParentUsername } from '../../app/parentUsername.ts';
import { roleOf } from '../../app/roles.ts';
import {
  hasSameMiddleName,
  isSamePerson,
  mayBeSamePerson,
  type Name,
  spelledLike,
} from '../../app/samePerson.ts';
import type { Database } from '../../core/database.ts';
import { invalid } from '../../core/errors.ts';
import type { Call } from '../../core/request.ts';
import type { Account, ViewerMode } from '../../core/viewer.ts';
import { tellOfAdvisoryClasses } from '../../directory/adviserNews.ts';
import { isServing } from '../../directory/employment.ts';
import { amongPresent, isLimited, learnersWithinScope } from '../../directory/reach.ts';
import { isPrincipal, keepFormerHeads } from '../../directory/schoolHeads.ts';
import { isFullName } from '../../family/namedTwice.ts';

/**
 * For an account that stays as it is, without a record. The answers of `unknown` further down lack
 * this opening, as joinPersonRecord either adds it or uses the bare text as a field error.
 */
const none = (why: string): OpenedRecord => ({ opens: false, text: `It opens no record yet. ${why}` });

/** An account opens what its person's own record opens: a teacher's classes, a parent's children. Answers whose that is. */
export function joinPersonRecord(call: Call, user: number): OpenedRecord | null {
  const account = call.db.get<Account>('SELECT * FROM users WHERE id = ?', [user]);
  // An account with one of the three links keeps it, so a second call changes nothing.
  if (!account || account.teacher_id || account.student_id || account.parent_id) return null;
  const roles = heldRoles(account).map(roleOf);
  const isOf = (kind: ViewerMode) => roles.some(({ viewer }) => viewer === kind);
  // Teaching is read from the capability and not from the viewer mode, as office staff are in the
  // mode “staff” too.
  const teaches = roles.some(({ capabilities }) => capabilities.includes('tavrel.encode'));
  // The searches below go by school. Staff who don't teach can do without one and get no message;
  // others are told to choose, as in “It opens no record yet. Choose its school.”
  if (!account.school_id) return isOf('staff') && !teaches ? null : none('Choose its school.');
  // Its record would stand in all lists. Papers find there who heads the school.
  if (teaches || (isOf('staff') && isPrincipal(account.position)))
    return account.is_active ? joinTeacher(call, account, teaches) : null;
  // Whoever teaches has returned above, so an account with a teaching and a family role gets the
  // teacher's record. Of family and student, family goes first.
  if (!isOf('family') && !isOf('student')) return null;
  const joined = isOf('family') ? joinParent(call, account) : joinLearner(call, account);
  if (joined.opens) return joined;
  // Whoever sets the password can come in by the account, also once it opens a record.
  if (isLimited(call.viewer)) throw invalid({ username: [joined.text] });
  return none(joined.text);
}

/** An office for some classes joins their learners and parents alone. Of others it learns nothing, not even that they are there. */
function reachedLearners(call: Call): string | null {
  // Null means no limit. Otherwise this is a JSON list of learner ids, which the queries unpack
  // with json_each; an empty list matches no learner.
  const { db, viewer } = amongPresent(call);
  return learnersWithinScope(db, viewer);
}

const unknown = (text: string): OpenedRecord => ({ opens: false, text });

/** The LRN alone could have been mistyped, and would open the record of another child. */
function joinLearner(call: Call, account: Account): OpenedRecord {
  const { db } = call;
  const reached = reachedLearners(call);
  // School and reach are conditions of the search itself. A learner outside them thus gives the
  // same answer as an LRN that nobody has.
  const learner = db.get<Name & { id: number; name: string; has_account: number }>(
    `SELECT l.*, l.spoken_name AS name, EXISTS (SELECT 1 FROM users u WHERE u.student_id = l.id) AS has_account
     FROM learners l WHERE l.lrn = :lrn AND l.school_id = :school
       AND (:reached IS NULL OR l.id IN (SELECT value FROM json_each(:reached)))`,
    { lrn: account.username, school: account.school_id, reached },
  );
  if (!learner) {
    return unknown(
      `Its username is not the LRN of a learner of ${reached ? 'your classes' : 'this school'}.`,
    );
  }
  // Thrown, while the cases before and after it are returned: joinPersonRecord can't turn this one
  // into an account that is kept without a record.
  if (!isSamePerson(learner, account)) {
    throw invalid({ username: [`This is the LRN of ${learner.name}. Check the number and the name.`] });
  }
  // Asked after the name was compared, so this answer is about the right learner.
  if (learner.has_account) return unknown(`${learner.name} has another account already.`);
  openLearnerRecord(db, account.id, learner.id);
  return { opens: true, text: `It opens the record of ${learner.name}.` };
}

function joinParent(call: Call, account: Account): OpenedRecord {
  const { db } = call;
  const reached = reachedLearners(call);
  // `fitting` are the parents who can be joined, `named` those whom the username or address points
  // to; the second list serves the explanation alone.
  const { named, fitting } = parentsFor(db, account, reached);
  const [parent] = fitting;
  // One fitting parent is joined. With none or several, nobody is picked. whoIsMissing is asked
  // only when `named` is empty too, and its null falls through to whyNoParent.
  if (!parent || fitting.length > 1) {
    return unknown(
      (named.length === 0 && whoIsMissing(db, account, reached)) ||
        whyNoParent(named, fitting.length, reached),
    );
  }
  openParentRecord(db, account.id, parent.id);
  // DISTINCT names a child once who is linked to the parent by two relationships.
  const children = db.all<{ name: string }>(
    `SELECT DISTINCT l.spoken_name AS name FROM family_links f JOIN learners l ON l.id = f.learner_id
     WHERE f.parent_id = ? ORDER BY l.birthdate`,
    [parent.id],
  );
  const whose = children.map(({ name }) => name).join(', ');
  return {
    opens: true,
    text: `It opens the records of the children of ${parent.name}: ${whose || 'none yet'}.`,
  };
}

/** The username may name the parent of a learner whose family isn't on record yet. */
function whoIsMissing(db: Database, { username, school_id }: Account, reached: string | null): string | null {
  const { relationship = '', lrn = '' } = readParentUsername(username) ?? {};
  // Looks for a learner without a link of this very relationship. A mother's username finds the
  // learner also when the father is on record.
  const learner = db.get<{ name: string }>(
    `SELECT l.spoken_name AS name FROM learners l WHERE l.lrn = :lrn AND l.school_id = :school
       AND (:reached IS NULL OR l.id IN (SELECT value FROM json_each(:reached)))
       AND NOT EXISTS (SELECT 1 FROM family_links f WHERE f.learner_id = l.id AND f.relationship = :relationship)`,
    { lrn, school: school_id, reached, relationship },
  );
  if (!learner) return null;
  const { whom, whose } = pronounsOf(relationship);
  // A limited office gets this text as an error, so it has to make the account later. For others
  // the account is kept and waits for the adviser's approval.
  const then = reached
    ? `Make ${whose} account once the adviser has approved that.`
    : `Once the adviser has approved that, ${whose} account opens the record.`;
  return `No ${relationship} is on record for ${learner.name}. The learner names ${whom} in “My profile”, under “Family tree”. ${then}`;
}

function whyNoParent(
  named: { name: string; has_account: number }[],
  fitting: number,
  reached: string | null,
): string {
  const [one] = named;
  // Nobody was found, or several fit. In both cases a username with the LRN of a child tells more
  // than the present one.
  if (!one || fitting > 1) {
    const child = reached ? 'the LRN of a child in your classes' : 'the child’s LRN';
    return `Use F, M or G and ${child} as the username, or the e-mail address on the parent’s record.`;
  }
  // Here somebody was named but nobody fits. If one of them has no account, the name is what
  // differs; if all have one, the first is mentioned.
  const free = named.find(({ has_account }) => !has_account);
  return free
    ? `The parent on record is called ${free.name}. Correct the name here, or there.`
    : `${one.name} has another account already.`;
}

/**
 * The username and is_open are null for a colleague without an account, as they come from a LEFT
 * JOIN.
 */
type Colleague = Name & {
  id: number;
  name: string;
  username: string | null;
  is_open: number | null;
  is_here: number;
};

/** Whoever is to teach gets the record that the office has, or a new one. */
function joinTeacher(call: Call, account: Account, teaches: boolean): OpenedRecord {
  const { db } = call;
  const user = account.id;
  // Reads those who have left as well, since the question about a former colleague needs them. Two
  // lists are made of it: `teachers` who serve now, and `colleagues` with everyone.
  const colleagues = db.all<Colleague>(
    `SELECT t.*, t.spoken_name AS name, u.username, u.is_active AS is_open, ${isServing} AS is_here
     FROM teachers t LEFT JOIN users u ON u.teacher_id = t.id
     WHERE t.school_id = ?`,
    [account.school_id],
  );
  const teachers = colleagues.filter(({ is_here }) => is_here);
  const fitting = teachers.filter((teacher) => isSamePerson(teacher, account));
  const former = fitting.length === 0 && colleagues.find((one) => !one.is_here && isSamePerson(one, account));
  // Matters only while nobody who serves fits. A principal's office account is kept with this as
  // its message, but an account that teaches is refused until the personnel record is settled.
  if (former) {
    const question = `${former.name} has left, as the personnel record says. If this is the same person, enter there that they are back first. Add somebody else of this name under “Teachers” first.`;
    if (!teaches) return none(question);
    throw invalid({ firstname: [question] });
  }
  // Sisters, too, may differ by the second part of a first name alone.
  const likely = fitting.length === 0 && teachers.find((teacher) => mayBeSamePerson(teacher, account));
  // A looser match than isSamePerson, so it asks instead of joining. It is thrown for a
  // principal's account too.
  if (likely) {
    const question = `${likely.name} is on record. For the same person, enter that first name. Add somebody else under “Teachers” first.`;
    throw invalid({ firstname: [question] });
  }
  // The others may be namesakes, on record without their middle names.
  const isFull = isFullName(account.middlename);
  // Stays empty unless the account has a full middle name. If two records fit and one has that
  // same middle name, the search goes on with this one alone; otherwise with both.
  const exact = fitting.filter((teacher) => isFull && hasSameMiddleName(teacher, account));
  const known = spelledLike(exact.length > 0 ? exact : fitting, account);
  const holder = known.find(({ username }) => username);
  // A principal may have an account of their own for that.
  if (holder && !teaches) return none(`${holder.name} has the account “${holder.username}” already.`);
  // The way out depends on where the middle name is missing: in the record, if a full one was
  // typed and no record has it, or else in the form.
  if (holder) {
    const wayOut =
      isFull && exact.length === 0
        ? 'For a namesake, add the full middle name to that record first, or have the namesake register with their employee ID.'
        : 'For a namesake, enter the full middle name. Whoever has none registers with their employee ID.';
    // The list of accounts shows inactive ones only when asked.
    const kind = holder.is_open ? 'account' : 'inactive account';
    throw invalid({ middlename: [`${holder.name} has the ${kind} “${holder.username}” already. ${wayOut}`] });
  }
  // None of them has an account here, as a holder was dealt with above. Choosing one would be a
  // guess, and might open a namesake's classes.
  if (known.length > 1) {
    throw invalid({
      middlename: ['Several teachers on record have this name. Enter the full middle name, here and there.'],
    });
  }
  const [namesake] = known;
  // Either the same person or a namesake, whose classes are none of the new one's business.
  const isSpelledAlike = plainText(namesake?.firstname ?? '') === plainText(account.firstname);
  // Joining takes the same middle name, and beyond that either a full one or the same spelling of
  // the first name. Otherwise the one record left is questioned too.
  if (namesake && !(hasSameMiddleName(namesake, account) && (isFull || isSpelledAlike))) {
    // The longer middle name is taken as the fuller one, which decides whether the record or the
    // form is to be completed.
    const lengthOf = ({ middlename }: Name) => plainText(partOrNone(middlename)).length;
    const question =
      lengthOf(account) > lengthOf(namesake)
        ? 'A teacher on record has this name, without the full middle name. Add it to that record first.'
        : 'A teacher on record has this name. Enter the full middle name too. Whoever has none registers with their employee ID.';
    throw invalid({ middlename: [question] });
  }
  // A new record copies the name from the stored account. With a namesake accepted above, nothing
  // is inserted.
  const teacher =
    namesake?.id ??
    db.run(
      `INSERT INTO teachers (school_id, firstname, middlename, lastname, suffix, program_pool)
       SELECT school_id, firstname, middlename, lastname, suffix, 'both' FROM users WHERE id = ?`,
      [user],
    ).id;
  // Stands before the position is copied, as a principal's position may decide who heads the
  // school.
  keepFormerHeads(db, account.school_id);
  // The two sides win in turn: the position of the account replaces that of the record, while
  // e-mail address and number of the record stay and are filled from the account only where they
  // are null.
  db.run(
    `UPDATE teachers SET position = COALESCE(u.position, teachers.position), email = COALESCE(teachers.email, u.email),
       contact_number = COALESCE(teachers.contact_number, u.contact_number)
     FROM users u WHERE u.id = :user AND teachers.id = :teacher`,
    { user, teacher },
  );
  // The name goes the other way, from the record to the account, so both read alike from now on.
  db.run(
    `UPDATE users SET teacher_id = t.id, firstname = t.firstname, middlename = t.middlename, lastname = t.lastname,
       suffix = t.suffix FROM teachers t WHERE t.id = :teacher AND users.id = :user`,
    { user, teacher },
  );
  // Where a uniqueness rule would be broken, OR IGNORE leaves the photo with the account instead
  // of failing the whole join.
  db.run(
    `UPDATE OR IGNORE photos SET owner_type = 'teacher', owner_id = :teacher
     WHERE owner_type = 'account' AND owner_id = :user`,
    { user, teacher },
  );
  tellOfAdvisoryClasses(call, teacher);
  return {
    opens: true,
    text: namesake
      ? `It opens the classes of ${namesake.name}.`
      : `A teacher’s record was added for ${spokenName(account)}.`,
  };
}
