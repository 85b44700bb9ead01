import type { Database } from '../core/database.ts';
import { forbidden } from '../core/errors.ts';
import type { Row } from '../core/records.ts';
import type { Call } from '../core/request.ts';
import type { Account } from '../core/viewer.ts';
import { mayManage } from '../home/accounts/rights.ts';

export const employmentIn = (db: Database, teacher: number) =>
  db.get<Row>('SELECT id, employment_status, employment_status_date FROM teachers WHERE id = ?', [teacher]) ??
  {};

const dayOfLeaving = ({ employment_status, employment_status_date }: Row) =>
  employment_status !== 'active' && employment_status_date;

/**
 * After a teacher's record was changed. Whoever has left can't sign in any more: as in Account Management, nobody decides
 * that of somebody with more rights.
 */
export function requireMayDismiss({ db, viewer }: Call, former: Row): void {
  if (dayOfLeaving(employmentIn(db, Number(former.id))) === dayOfLeaving(former)) return;
  const accounts = db.all<Account>('SELECT * FROM users WHERE teacher_id = ?', [former.id ?? null]);
  if (accounts.every((account) => mayManage(viewer, account))) return;
  throw forbidden('This teacher’s account has more rights than yours. Ask somebody who manages it.');
}
