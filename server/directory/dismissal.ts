import type { Database } from '../core/database.ts';
import { forbidden } from '../core/errors.ts';
import type { Row } from '../core/records.ts';
import type { Call } from '../core/request.ts';
import type { Account } from '../core/viewer.ts';
import { mayManage } from '../home/accounts/rights.ts';
import { askForNextAdviser } from './vacantClasses.ts';

export const employmentIn = (db: Database, teacher: number) =>
  db.get<Row>('SELECT id, employment_status, employment_status_date FROM teachers WHERE id = ?', [teacher]) ??
  {};

const dayOfLeaving = ({ employment_status, employment_status_date }: Row) =>
  employment_status !== 'active' && employment_status_date;

/** After a teacher's record was changed. */
export function employmentChanged(call: Call, former: Row): void {
  const teacher = Number(former.id);
  const day = dayOfLeaving(employmentIn(call.db, teacher));
  if (day === dayOfLeaving(former)) return;
  requireMayDismiss(call, teacher);
  askForNextAdviser(call, teacher, day ? String(day) : null);
}

/** Whoever has left can't sign in any more: as in Account Management, nobody decides that of somebody with more rights. */
function requireMayDismiss({ db, viewer }: Call, teacher: number): void {
  const accounts = db.all<Account>('SELECT * FROM users WHERE teacher_id = ?', [teacher]);
  if (accounts.every((account) => mayManage(viewer, account))) return;
  throw forbidden('This teacher’s account has more rights than yours. Ask somebody who manages it.');
}
