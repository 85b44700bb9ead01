import type { Database } from '../core/database.ts';
import type { Account } from '../core/viewer.ts';
import { heldRoles } from './accounts.ts';
import { parentsOfUsername, parentUsernames } from './parentUsername.ts';
import { roleOf } from './roles.ts';
import { isSamePerson, type Name, spelledLike } from './samePerson.ts';

type NamedParent = Name & { id: number; name: string; has_account: number };

/**
 * Many parents share a name. The address on record, or a username with the child's LRN, tells whose children these are:
 * `fitting` has those who have the name of the account, too. `reached` are the learners to whose parents it is limited.
 */
export function parentsFor(db: Database, account: Account, reached: string | null) {
  const named = db.all<NamedParent>(
    `SELECT p.*, p.spoken_name AS name, EXISTS (SELECT 1 FROM users u WHERE u.parent_id = p.id) AS has_account
     FROM parents p WHERE p.school_id = :school AND p.is_active = 1
       AND (p.email = :email COLLATE NOCASE OR p.id IN (SELECT value FROM json_each(:named)))
       AND (:reached IS NULL OR p.id IN (
         SELECT parent_id FROM family_links WHERE learner_id IN (SELECT value FROM json_each(:reached))))`,
    {
      school: account.school_id,
      email: account.email,
      named: JSON.stringify(parentsOfUsername(db, account.username)),
      reached,
    },
  );
  const same = named.filter((parent) => !parent.has_account && isSamePerson(parent, account));
  return { named, fitting: spelledLike(same, account) };
}

export function openParentRecord(db: Database, account: number, parent: number): void {
  db.run(
    `UPDATE users SET parent_id = p.id, firstname = p.firstname, middlename = p.middlename, lastname = p.lastname,
       suffix = p.suffix FROM parents p WHERE p.id = :parent AND users.id = :account`,
    { parent, account },
  );
}

/** Made for a parent whose record it doesn't open yet. Its name and address tell whose that will be. */
export const waitsForParent = (account: Account): boolean =>
  !account.parent_id &&
  !account.teacher_id &&
  !account.student_id &&
  heldRoles(account).some((role) => roleOf(role).viewer === 'family');

/** In SQL: whether the account `u` has a username with the LRN of the learner `l`. */
const isNamedAfter = `u.username IN (${parentUsernames('l.lrn')})`;

/** The office may have made the accounts of a family, or of several, before its parents were on record. */
export function openWaitingAccounts(db: Database, learner: number | null = null): void {
  const accounts = db.all<Account>(
    `SELECT u.* FROM users u WHERE u.is_active = 1
       AND (:learner IS NULL OR EXISTS (SELECT 1 FROM learners l WHERE l.id = :learner AND (${isNamedAfter} OR u.email IN (
         SELECT p.email FROM family_links f JOIN parents p ON p.id = f.parent_id WHERE f.learner_id = l.id))))`,
    { learner },
  );
  for (const account of accounts.filter(waitsForParent)) {
    const [parent, another] = parentsFor(db, account, null).fitting;
    if (parent && !another) openParentRecord(db, account.id, parent.id);
  }
}

type Closed = {
  parent: number;
  /** As it was approved: parents can change theirs themselves, also to that of the right one. */
  firstname: string;
  /** The account is this person's own. Former approvals don't say. */
  isOwner?: boolean;
};

/**
 * After a parent was taken off a learner's record. With other children there, the owner keeps the account; one that may be
 * somebody else's stays only if its username has the LRN of such a child. Any other waits for the right record.
 */
export function closeParentRecord(
  db: Database,
  learner: number,
  { parent, firstname, isOwner }: Closed,
): void {
  const isOfLearner = `u.username IN (${parentUsernames('(SELECT lrn FROM learners WHERE id = :learner)')})`;
  const closed = db.all<{ email: string | null; contact_number: string | null }>(
    `UPDATE users AS u SET parent_id = NULL, firstname = :firstname
     WHERE u.parent_id = :parent AND u.teacher_id IS NULL AND NOT EXISTS (
       SELECT 1 FROM family_links f JOIN learners l ON l.id = f.learner_id
       WHERE f.parent_id = :parent AND (COALESCE(:isOwner, NOT ${isOfLearner}) OR ${isNamedAfter}))
     RETURNING email, contact_number`,
    { learner, parent, firstname, isOwner: isOwner ?? null },
  );
  // What its user has entered there would lead back to this record.
  for (const own of closed) {
    db.run(
      `UPDATE parents SET email = NULLIF(email, :email), contact_number = NULLIF(contact_number, :contact_number)
       WHERE id = :parent`,
      { ...own, parent },
    );
  }
}
