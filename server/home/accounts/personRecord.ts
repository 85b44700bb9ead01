import { spokenName } from '../../../src/app/personNames.ts';
import type { OpenedRecord } from '../../../src/home/accounts/records.ts';
import { heldRoles } from '../../app/accounts.ts';
import { openLearnerRecord } from '../../app/learnerAccounts.ts';
import { parentOfUsername } from '../../app/parentUsername.ts';
import { roleOf } from '../../app/roles.ts';
import { isSamePerson, type Name } from '../../app/samePerson.ts';
import { invalid } from '../../core/errors.ts';
import type { Call } from '../../core/request.ts';
import type { Account, ViewerMode } from '../../core/viewer.ts';
import { isServing } from '../../directory/employment.ts';

const none = (why: string): OpenedRecord => ({ opens: false, text: `It opens no record yet. ${why}` });

/** An account opens what its person's own record opens: a teacher's classes, a parent's children. Answers whose that is. */
export function joinPersonRecord(call: Call, user: number): OpenedRecord | null {
  const account = call.db.get<Account>('SELECT * FROM users WHERE id = ?', [user]);
  if (!account || account.teacher_id || account.student_id || account.parent_id) return null;
  const roles = heldRoles(account).map(roleOf);
  const isOf = (kind: ViewerMode) => roles.some(({ viewer }) => viewer === kind);
  if (!account.school_id) return isOf('staff') ? null : none('Choose its school.');
  if (roles.some(({ capabilities }) => capabilities.includes('tavrel.encode')))
    return joinTeacher(call, account);
  if (isOf('family')) return joinParent(call, account);
  return isOf('student') ? joinLearner(call, account) : null;
}

/** The LRN alone could have been mistyped, and would open the record of another child. */
function joinLearner({ db }: Call, account: Account): OpenedRecord {
  const learner = db.get<Name & { id: number; name: string; has_account: number }>(
    `SELECT l.*, l.spoken_name AS name, EXISTS (SELECT 1 FROM users u WHERE u.student_id = l.id) AS has_account
     FROM learners l WHERE l.lrn = ? AND l.school_id = ?`,
    [account.username, account.school_id],
  );
  if (!learner) return none('Its username is not the LRN of a learner of this school.');
  if (!isSamePerson(learner, account)) {
    throw invalid({ username: [`This is the LRN of ${learner.name}. Check the number and the name.`] });
  }
  if (learner.has_account) return none(`${learner.name} has another account already.`);
  openLearnerRecord(db, account.id, learner.id);
  return { opens: true, text: `It opens the record of ${learner.name}.` };
}

/** Many parents share a name. The address on record, or a username with the child's LRN, tells whose children these are. */
function joinParent({ db }: Call, account: Account): OpenedRecord {
  const named = db.all<Name & { id: number; name: string; has_account: number }>(
    `SELECT p.*, p.spoken_name AS name, EXISTS (SELECT 1 FROM users u WHERE u.parent_id = p.id) AS has_account
     FROM parents p WHERE p.school_id = :school AND p.is_active = 1 AND (p.email = :email COLLATE NOCASE OR p.id = :named)`,
    { school: account.school_id, email: account.email, named: parentOfUsername(db, account.username) },
  );
  const known = named.filter((parent) => !parent.has_account && isSamePerson(parent, account));
  const [parent] = known;
  if (!parent || known.length > 1) return none(whyNoParent(named, known.length));
  db.run(
    `UPDATE users SET parent_id = p.id, firstname = p.firstname, middlename = p.middlename, lastname = p.lastname,
       suffix = p.suffix FROM parents p WHERE p.id = :parent AND users.id = :user`,
    { parent: parent.id, user: account.id },
  );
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

function whyNoParent(named: { name: string; has_account: number }[], fitting: number): string {
  const [one] = named;
  if (!one || fitting > 1) {
    return 'Use F, M or G and the child’s LRN as the username, or the e-mail address on the parent’s record.';
  }
  const free = named.find(({ has_account }) => !has_account);
  return free
    ? `The parent on record is called ${free.name}. Correct the name here, or there.`
    : `${one.name} has another account already.`;
}

/** Whoever is to teach gets the record that the office has, or a new one. */
function joinTeacher({ db }: Call, account: Account): OpenedRecord {
  const user = account.id;
  const known = db
    .all<Name & { id: number }>(
      `SELECT t.* FROM teachers t WHERE t.school_id = ? AND t.is_active = 1
         AND ${isServing} AND NOT EXISTS (SELECT 1 FROM users u WHERE u.teacher_id = t.id)`,
      [account.school_id],
    )
    .filter((teacher) => isSamePerson(teacher, account));
  if (known.length > 1) {
    throw invalid({ middlename: ['Several teachers on record have this name. Enter the middle name too.'] });
  }
  const [namesake] = known;
  // Either the same person or a namesake, whose classes are none of the new one's business.
  if (namesake && !namesake.middlename !== !account.middlename) {
    const question = account.middlename
      ? 'A teacher on record has this name, without a middle name. Add it to that record first.'
      : 'A teacher on record has this name. Enter the middle name too. Whoever has none registers with their employee ID.';
    throw invalid({ middlename: [question] });
  }
  const teacher =
    namesake?.id ??
    db.run(
      `INSERT INTO teachers (school_id, firstname, middlename, lastname, suffix, program_pool)
       SELECT school_id, firstname, middlename, lastname, suffix, 'both' FROM users WHERE id = ?`,
      [user],
    ).id;
  db.run(
    `UPDATE teachers SET position = COALESCE(u.position, teachers.position), email = COALESCE(teachers.email, u.email),
       contact_number = COALESCE(teachers.contact_number, u.contact_number)
     FROM users u WHERE u.id = :user AND teachers.id = :teacher`,
    { user, teacher },
  );
  db.run(
    `UPDATE users SET teacher_id = t.id, firstname = t.firstname, middlename = t.middlename, lastname = t.lastname,
       suffix = t.suffix FROM teachers t WHERE t.id = :teacher AND users.id = :user`,
    { user, teacher },
  );
  db.run(
    `UPDATE OR IGNORE photos SET owner_type = 'teacher', owner_id = :teacher
     WHERE owner_type = 'account' AND owner_id = :user`,
    { user, teacher },
  );
  const name = spokenName(account);
  return {
    opens: true,
    text: namesake ? `It opens the classes of ${name}.` : `A teacher’s record was added for ${name}.`,
  };
}
