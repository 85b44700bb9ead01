import type { PublicCall } from '../core/request.ts';
import type { Account, Standing } from '../core/viewer.ts';
import { hasLeft } from '../directory/employment.ts';
import { presentAccount, standingsOf } from './accounts.ts';
import { type News, notify } from './notify.ts';

type StaffNews = News & {
  /** Stands in place of several such news that someone hasn't read. */
  together?: Pick<News, 'title' | 'body' | 'path'>;
};

/** In SQL: whether the account `u` is of somebody who works here, and may be a parent too. */
export const worksHere = `(u.is_active = 1 AND u.access_state = 'active' AND NOT ${hasLeft()}
  AND (u.teacher_id IS NOT NULL OR (u.student_id IS NULL AND u.parent_id IS NULL)))`;

/** Tells those of a school's staff who may see to it, in whichever of their functions. */
export function notifyStaff(
  call: PublicCall,
  school: number,
  maySeeToIt: (standing: Standing, account: Account) => boolean,
  { together, ...news }: StaffNews,
): void {
  const ableTo = call.db
    .all<Account>(`SELECT * FROM users u WHERE ${worksHere}`)
    .map((account) => presentAccount(call.db, account, call.now))
    .flatMap((account) => {
      const standing = standingsOf(account).find((one) => maySeeToIt(one, account));
      return standing ? [{ account, standing }] : [];
    });
  const ofSchool = ableTo.filter(({ account }) => account.school_id === school);
  // A school without an office of its own is looked after by those of all schools.
  const told =
    ofSchool.length > 0 ? ofSchool : ableTo.filter(({ standing }) => standing.reach.has('everywhere'));
  const users = told.map(({ account }) => account.id);
  const behind = together ? takeUnread(call, users, [news.title, together.title]) : [];
  notify(call, { users: users.filter((user) => !behind.includes(user)) }, news);
  notify(call, { users: behind }, { ...news, ...together });
}

/** Removes what nobody has read, and answers who had it. */
function takeUnread({ db }: PublicCall, users: number[], titles: string[]): number[] {
  const which = `read_at IS NULL AND title IN (SELECT value FROM json_each(:titles))
    AND user_id IN (SELECT value FROM json_each(:users))`;
  const values = { users: JSON.stringify(users), titles: JSON.stringify(titles) };
  const had = db.all<{ id: number }>(
    `SELECT DISTINCT user_id AS id FROM notifications WHERE ${which}`,
    values,
  );
  db.run(`DELETE FROM notifications WHERE ${which}`, values);
  return had.map(({ id }) => id);
}

/** A colleague has seen to it: nobody else needs to. */
export function settleNotices({ db, now }: PublicCall, path: string): void {
  db.run('UPDATE notifications SET read_at = ? WHERE path = ? AND read_at IS NULL', [
    now.toISOString(),
    path,
  ]);
}
