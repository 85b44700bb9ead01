import type { PublicCall } from '../core/request.ts';
import type { Account, Standing } from '../core/viewer.ts';
import { accountStanding } from './accounts.ts';
import { type News, notify } from './notify.ts';

/** Tells those of a school's staff who may see to it. */
export function notifyStaff(
  call: PublicCall,
  school: number,
  maySeeToIt: (standing: Standing, account: Account) => boolean,
  news: News,
): void {
  const accounts = call.db.all<Account>(
    `SELECT * FROM users WHERE school_id = ? AND is_active = 1 AND access_state = 'active'
       AND (teacher_id IS NOT NULL OR (student_id IS NULL AND parent_id IS NULL))`,
    [school],
  );
  for (const account of accounts) {
    if (maySeeToIt(accountStanding(account, null), account)) notify(call, { user: account.id }, news);
  }
}

/** A colleague has seen to it: nobody else needs to. */
export function settleNotices({ db, now }: PublicCall, path: string): void {
  db.run('UPDATE notifications SET read_at = ? WHERE path = ? AND read_at IS NULL', [
    now.toISOString(),
    path,
  ]);
}
