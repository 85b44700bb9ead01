/*
 * Gathers an item's record with the borrowing requests and the transactions that name it, those
 * still out first. The caller's reach is tested before the histories are read, and the values from
 * knownBorrowers then narrow both lists. Both queries give rows of one shape, with NULL for what
 * their side lacks, so a single test can pick the active ones from either. A second entry point
 * starts from a line of a request and finds its item first.
 */
import type { AccountabilityRow, ItemAccountability } from '../../src/resources/inventory/api.ts';
import { notFound } from '../core/errors.ts';
import { type Call, pathId } from '../core/request.ts';
import { isBorrowerKnown, knownBorrowers } from './borrowerReach.ts';
import { itemsInReach } from './custody.ts';
import { requireItem } from './itemRows.ts';
import { requestBorrower, requestStatus, stages } from './requestRows.ts';
import { stampOf } from './times.ts';
import { fromTransactions, isOverdue, transactionBorrower } from './transactionRows.ts';

/** The newest that a page shows; a busy item has thousands. */
const most = 200;

/** Who has an item now, and who had it. */
export function itemAccountability(call: Call, item: number): ItemAccountability {
  const { db, now } = call;
  const reach = itemsInReach(call, ':item');
  // The query has no table: it yields a row when the id is positive and the reach condition holds.
  // An item out of reach is refused in the same words as one that requireItem cannot find.
  if (!db.get(`SELECT 1 WHERE :item > 0${reach.where}`, { item, ...reach.values })) {
    throw notFound('This item was not found.');
  }
  const values = { ...knownBorrowers(call), item, now: stampOf(now) };
  // Active requests sort first because the limit cuts off the end; by id alone, an old request
  // that is still out could fall behind 200 newer ones. MIN(id) settles on one account if a
  // teacher has several.
  const borrowing = db.all<AccountabilityRow>(
    `SELECT r.id, ${requestBorrower} AS borrower_name, r.borrower_learner_id AS borrower_student_id,
       (SELECT MIN(id) FROM users WHERE teacher_id = t.id) AS supervising_teacher_user_id,
       t.spoken_name AS supervising_teacher_name, NULL AS lender_name, ${requestStatus} AS status,
       iif(${stages.overdue}, 'overdue', r.return_status) AS return_status, r.return_due_date, NULL AS due_time
     FROM borrowing_requests r LEFT JOIN learners b ON b.id = r.borrower_learner_id
     LEFT JOIN users u ON u.id = r.borrower_user_id LEFT JOIN teachers t ON t.id = r.supervising_teacher_id
     WHERE r.id IN (SELECT request_id FROM borrowing_request_items WHERE item_id = :item) AND ${isBorrowerKnown('r')}
     ORDER BY ${stages.active} DESC, r.id DESC LIMIT ${most}`,
    values,
  );
  const transactions = db.all<AccountabilityRow>(
    `SELECT x.id, ${transactionBorrower} AS borrower_name, x.borrower_learner_id AS borrower_student_id,
       x.lender_user_id AS supervising_teacher_user_id, n.spoken_name AS supervising_teacher_name,
       COALESCE(n.spoken_name, t.spoken_name) AS lender_name, iif(${isOverdue}, 'overdue', x.status) AS status,
       NULL AS return_status, NULL AS return_due_date, x.due_time
     ${fromTransactions} WHERE x.item_id = :item AND ${isBorrowerKnown('x')} ORDER BY x.status = 'active' DESC, x.id DESC LIMIT ${most}`,
    values,
  );
  // The return status goes before the status when it is set, so 'overdue' there counts as out
  // whatever the status says. Transactions have none and are judged by their status.
  const isOut = ({ return_status, status }: AccountabilityRow) =>
    ['active', 'overdue'].includes(return_status ?? status ?? '');
  // The active lists are cut from the limited ones, so they too hold at most 200 rows each.
  return {
    item: requireItem(call, item),
    accountability: {
      borrowing,
      transactions,
      active_borrowing: borrowing.filter(isOut),
      active_transactions: transactions.filter(isOut),
    },
  };
}

/** The same of what a request names. */
export function requestItemAccountability(call: Call): ItemAccountability {
  // The id in the path is that of a request's line, not of an item. Reach is left for
  // itemAccountability to test.
  const line = call.db.get<{ item_id: number }>('SELECT item_id FROM borrowing_request_items WHERE id = ?', [
    pathId(call),
  ]);
  if (!line) throw notFound('This item was not found.');
  return itemAccountability(call, line.item_id);
}
