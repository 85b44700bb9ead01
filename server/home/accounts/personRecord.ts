import { plainText } from '../../../src/app/textSearch.ts';
import { heldRoles } from '../../app/accounts.ts';
import { parentOfUsername } from '../../app/parentUsername.ts';
import { roleOf } from '../../app/roles.ts';
import { invalid } from '../../core/errors.ts';
import type { Call } from '../../core/request.ts';
import type { Account } from '../../core/viewer.ts';
import { isServing } from '../../directory/employment.ts';

type Name = Pick<Account, 'firstname' | 'middlename' | 'lastname' | 'suffix'>;

const isSame = (one: string | null, other: string | null) => plainText(one ?? '') === plainText(other ?? '');

/** One of the two may have been entered without the middle name. */
const isSamePerson = (one: Name, other: Name) =>
  isSame(one.firstname, other.firstname) &&
  isSame(one.lastname, other.lastname) &&
  isSame(one.suffix, other.suffix) &&
  (!one.middlename || !other.middlename || isSame(one.middlename, other.middlename));

/** An account opens what its person's own record opens: a teacher's classes, a parent's children. */
export function joinPersonRecord(call: Call, user: number): void {
  const account = call.db.get<Account>('SELECT * FROM users WHERE id = ?', [user]);
  if (!account?.school_id || account.teacher_id || account.student_id || account.parent_id) return;
  const roles = heldRoles(account).map(roleOf);
  if (roles.some(({ capabilities }) => capabilities.includes('tavrel.encode'))) joinTeacher(call, account);
  else if (roles.some(({ viewer }) => viewer === 'family')) joinParent(call, account);
}

/** Many parents share a name. The address on record, or a username with the child's LRN, tells whose children these are. */
function joinParent({ db }: Call, account: Account): void {
  const known = db
    .all<Name & { id: number }>(
      `SELECT p.* FROM parents p WHERE p.school_id = :school AND p.is_active = 1
         AND (p.email = :email COLLATE NOCASE OR p.id = :named)
         AND NOT EXISTS (SELECT 1 FROM users u WHERE u.parent_id = p.id)`,
      { school: account.school_id, email: account.email, named: parentOfUsername(db, account.username) },
    )
    .filter((parent) => isSamePerson(parent, account));
  const [parent] = known;
  if (!parent || known.length > 1) return;
  db.run(
    `UPDATE users SET parent_id = p.id, firstname = p.firstname, middlename = p.middlename, lastname = p.lastname,
       suffix = p.suffix FROM parents p WHERE p.id = :parent AND users.id = :user`,
    { parent: parent.id, user: account.id },
  );
}

/** Whoever is to teach gets the record that the office has, or a new one. */
function joinTeacher({ db }: Call, account: Account): void {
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
      : 'A teacher on record has this name. Enter the middle name too.';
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
}
