import type { OpenedRecord } from '../../../src/home/accounts/records.ts';
import { heldRoles } from '../../app/accounts.ts';
import { waitsForParent } from '../../app/parentAccounts.ts';
import { readParentUsername } from '../../app/parentUsername.ts';
import { roleOf } from '../../app/roles.ts';
import { hasSameFirstName, isSamePerson } from '../../app/samePerson.ts';
import { signOutEverywhere } from '../../app/viewer.ts';
import type { Database } from '../../core/database.ts';
import type { Call } from '../../core/request.ts';
import type { Account } from '../../core/viewer.ts';

const accountOf = (db: Database, user: number) => db.get<Account>('SELECT * FROM users WHERE id = ?', [user]);

/**
 * The name of a parent's account tells whose children it opens. Where none were open and the office has entered another
 * person, whoever used it before goes out, and comes back neither by the password nor by a link to their e-mail address.
 */
export function shutOutFormerUser({ db, now }: Call, former: Account): void {
  const account = accountOf(db, former.id);
  if (!account || !former.privacy_accepted_at || isSamePerson(former, account)) return;
  if (!waitsForParent({ ...account, parent_id: former.parent_id })) return;
  signOutEverywhere(db, account.id, now);
  db.run(
    `UPDATE users SET password_hash = '', password_change_required = 1, privacy_accepted_at = NULL,
       email = iif(email <> :formerEmail OR EXISTS (
         SELECT 1 FROM parents p WHERE p.id = users.parent_id AND users.email = p.email), email, NULL)
     WHERE id = :id`,
    { id: account.id, formerEmail: former.email ?? '' },
  );
}

/**
 * A wrong parent who has children here keeps the account that was made for another child's. Once the office gives it another
 * first name, it is the right parent's: the former one stays on record as they are.
 */
export function leaveFormerRecord(
  { db }: Call,
  stored: Account,
  next: Pick<Account, 'username' | 'firstname'>,
): Account {
  const named = readParentUsername(next.username);
  const isOthers =
    stored.parent_id &&
    !stored.teacher_id &&
    named &&
    !hasSameFirstName(stored, next) &&
    !db.get(
      'SELECT 1 FROM family_links f JOIN learners l ON l.id = f.learner_id WHERE l.lrn = ? AND f.parent_id = ?',
      [named.lrn, stored.parent_id],
    );
  if (!isOthers) return stored;
  db.run('UPDATE users SET parent_id = NULL WHERE id = ?', [stored.id]);
  return { ...stored, parent_id: null };
}

/** What the office reads of a saved account, also when it saves again because the first answer was lost. */
export function withPasswordToSet(
  { db }: Call,
  user: number,
  opened: OpenedRecord | null,
): OpenedRecord | null {
  const account = accountOf(db, user);
  const isParent = account && heldRoles(account).some((role) => roleOf(role).viewer === 'family');
  if (!isParent || account.password_hash) return opened;
  const toDo = [
    opened?.text,
    'Set a new password: whoever used the account under another name is signed out.',
    account.email === null && 'If its owner has an e-mail address, enter that first.',
  ];
  return { opens: opened?.opens ?? account.parent_id !== null, text: toDo.filter(Boolean).join(' ') };
}
