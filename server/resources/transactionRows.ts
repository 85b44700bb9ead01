import type { InventoryTransaction } from '../../src/resources/inventory/api.ts';
import type { SqlValue } from '../core/database.ts';
import type { Call } from '../core/request.ts';
import { isBorrowerKnown, knownBorrowers } from './borrowerReach.ts';
import { listPage, matches, withTime } from './lists.ts';
import { stampOf } from './times.ts';

/** In SQL a transaction is `x`, its item `i`; of its borrower the learner is `b` and the account `u`. */
export const transactionBorrower = `COALESCE(b.spoken_name, u.spoken_name)`;

/** An open one whose time has passed is overdue, and still counts as active. `:now` is the present time. */
export const isOverdue = "(x.status = 'active' AND x.due_time < :now)";

/** Where borrowers read of what they got without a request; staff have only the notice itself. */
export const directLoanPath = (learner: number | null) =>
  learner ? `/students/${learner}?tab=inventory` : '/notifications';

const columns = `x.id, x.item_id, i.name AS item_name, COALESCE(i.code, i.property_number) AS item_code,
  x.transaction_type, iif(${isOverdue}, 'overdue', x.status) AS status, ${transactionBorrower} AS borrower_name,
  x.borrower_learner_id AS borrower_student_id, x.borrower_user_id,
  COALESCE(n.spoken_name, t.spoken_name) AS lender_name, p.spoken_name AS processed_name, x.quantity, x.purpose,
  x.remarks, x.equipment_number, x.serial_number, x.release_condition, l.name AS location_name, x.borrow_time,
  x.due_time, x.returned_at, z.spoken_name AS closed_by`;

export const fromTransactions = `FROM inventory_transactions x JOIN inventory_items i ON i.id = x.item_id
  LEFT JOIN inventory_locations l ON l.id = i.location_id
  LEFT JOIN learners b ON b.id = x.borrower_learner_id LEFT JOIN users u ON u.id = x.borrower_user_id
  LEFT JOIN users n ON n.id = x.lender_user_id LEFT JOIN teachers t ON t.id = x.lender_teacher_id
  LEFT JOIN users p ON p.id = x.processed_by LEFT JOIN users z ON z.id = x.closed_by`;

// biome-ignore format: a list of names
export const transactionMatches = matches('i.name', 'i.code', transactionBorrower, 'b.lrn', 'u.username', 'x.equipment_number', 'x.serial_number', 'l.name', `iif(${isOverdue}, 'overdue', x.status)`);

/** What a status filter asks for: all that is out, the late part of it, or a closed state. */
export const transactionStatus = (status: string | null): [string, SqlValue] => [
  `iif(:status = 'overdue', ${isOverdue}, x.status = :status)`,
  status,
];

export function transactionPage(
  call: Call,
  conditions: { where: string; values: Record<string, SqlValue> },
  size?: number,
) {
  return listPage<InventoryTransaction>(
    call,
    {
      columns,
      from: `${fromTransactions} WHERE x.school_id = :school AND ${withTime} AND ${isBorrowerKnown('x')}${conditions.where}`,
      orderBy: 'x.borrow_time DESC, x.id DESC',
      values: {
        ...knownBorrowers(call),
        school: call.viewer.school_id,
        now: stampOf(call.now),
        ...conditions.values,
      },
    },
    size,
  );
}
