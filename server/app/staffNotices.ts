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
  const ableTo = call.db
    .all<Account>(
      `SELECT * FROM users WHERE is_active = 1 AND access_state = 'active'
         AND (teacher_id IS NOT NULL OR (student_id IS NULL AND parent_id IS NULL))`,
    )
    .map((account) => ({ account, standing: accountStanding(account, null) }))
    .filter(({ account, standing }) => maySeeToIt(standing, account));
  const ofSchool = ableTo.filter(({ account }) => account.school_id === school);
  // A school without an office of its own is looked after by those of all schools.
  const told =
    ofSchool.length > 0 ? ofSchool : ableTo.filter(({ standing }) => standing.reach.has('everywhere'));
  notify(call, { users: told.map(({ account }) => account.id) }, news);
}

/** A colleague has seen to it: nobody else needs to. */
export function settleNotices({ db, now }: PublicCall, path: string): void {
  db.run('UPDATE notifications SET read_at = ? WHERE path = ? AND read_at IS NULL', [
    now.toISOString(),
    path,
  ]);
}
