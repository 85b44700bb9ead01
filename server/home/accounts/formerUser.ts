import type { OpenedRecord } from '../../../src/home/accounts/records.ts';
import { waitsForParent } from '../../app/parentAccounts.ts';
import { isSamePerson } from '../../app/samePerson.ts';
import { signOutEverywhere } from '../../app/viewer.ts';
import type { Call } from '../../core/request.ts';
import type { Account } from '../../core/viewer.ts';

/**
 * A parent's account that opened no record, and gets another person's name, opens that person's children. Whoever used it
 * before is signed out, and comes back neither by the password nor by a link to their e-mail address.
 */
export function shutOutFormerUser(
  { db, now }: Call,
  former: Account,
  opened: OpenedRecord | null,
): OpenedRecord | null {
  const read = () => db.get<Account>('SELECT * FROM users WHERE id = ?', [former.id]) ?? former;
  const account = read();
  // Learners may have no password yet.
  if (!waitsForParent({ ...account, parent_id: null })) return opened;
  if (!former.parent_id && former.privacy_accepted_at && !isSamePerson(former, account)) {
    signOutEverywhere(db, account.id, now);
    db.run(
      `UPDATE users SET password_hash = '', password_change_required = 1, privacy_accepted_at = NULL,
         email = iif(email = :former AND email IS NOT (SELECT p.email FROM parents p WHERE p.id = users.parent_id), NULL, email)
       WHERE id = :id`,
      { id: account.id, former: former.email },
    );
  }
  // Also when the office saves once more, since the first answer was lost.
  const { password_hash, parent_id, email } = read();
  if (password_hash) return opened;
  const toDo = [
    opened?.text,
    'Set a new password: whoever used the account under another name is signed out.',
    !email && 'If its owner has an e-mail address, enter that first.',
  ];
  return { opens: parent_id !== null, text: toDo.filter(Boolean).join(' ') };
}
