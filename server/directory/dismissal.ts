/*
 * Decides whether a change to a teacher's employment may stand, and passes the day of leaving on
 * so that a next adviser can be asked for. The new state is read from the database and compared
 * with the former row, so employmentChanged has to run after the update, with the row as it was
 * before. Two checks come first, and either of them ends the call by throwing.
 */
import { accountStanding } from '../app/accounts.ts';
import { worksHere } from '../app/staffNotices.ts';
import type { Database } from '../core/database.ts';
import { forbidden } from '../core/errors.ts';
import type { Row } from '../core/records.ts';
import type { Call } from '../core/request.ts';
import type { Account } from '../core/viewer.ts';
import { managesAccounts, mayManage } from '../home/accounts/rights.ts';
import { askForNextAdviser } from './vacantClasses.ts';

export const employmentIn = (db: Database, teacher: number) =>
  db.get<Row>('SELECT id, employment_status, employment_status_date FROM teachers WHERE id = ?', [teacher]) ??
  {};

/**
 * False while the teacher is active, otherwise the date on record. Going from one inactive status
 * to another with the same date therefore counts as no change.
 */
const dayOfLeaving = ({ employment_status, employment_status_date }: Row) =>
  employment_status !== 'active' && employment_status_date;

/** After a teacher's record was changed. */
export function employmentChanged(call: Call, former: Row): void {
  const { viewer } = call;
  const teacher = Number(former.id);
  const day = dayOfLeaving(employmentIn(call.db, teacher));
  if (day === dayOfLeaving(former)) return;
  requireMayDismiss(call, teacher);
  // Only leaving closes the own account, so a change back to active skips this check.
  if (day && viewer.account.teacher_id === teacher) requireAnotherManager(call);
  askForNextAdviser(call, teacher, day ? String(day) : null);
}

/** Whoever has left can't sign in any more: as in Account Management, nobody decides that of somebody with more rights. */
function requireMayDismiss({ db, viewer }: Call, teacher: number): void {
  const accounts = db.all<Account>('SELECT * FROM users WHERE teacher_id = ?', [teacher]);
  // With no account the list is empty and every() is true, so anybody who got this far may dismiss
  // such a teacher.
  if (accounts.every((account) => mayManage(viewer, account))) return;
  throw forbidden('This teacher’s account has more rights than yours. Ask somebody who manages it.');
}

/** Who closes the own account that way needs somebody who can open it again. */
function requireAnotherManager({ db, viewer }: Call): void {
  const others = db.all<Account>(`SELECT u.* FROM users u WHERE u.id <> ? AND ${worksHere}`, [
    viewer.account.id,
  ]);
  const canUndo = others.some((other) => {
    const standing = accountStanding(other, null);
    // Both are needed: somebody who manages accounts but has fewer rights than the viewer couldn't
    // open this one again.
    return managesAccounts(standing) && mayManage(standing, viewer.account);
  });
  if (canUndo) return;
  throw forbidden(
    'You would be signed out, and nobody else manages accounts. Give somebody else that right first.',
  );
}
