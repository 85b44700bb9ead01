import type { InventoryItem } from '../../src/resources/inventory/api.ts';
import { notify } from '../app/notify.ts';
import { requireLocation } from '../attendance/boundary.ts';
import { insertRow, updateRow } from '../core/changeRow.ts';
import { invalid, notFound, RequestError } from '../core/errors.ts';
import type { Row } from '../core/records.ts';
import { type Call, pathId } from '../core/request.ts';
import { isBorrowerKnown, knownBorrowers } from './borrowerReach.ts';
import { copyText } from './libraryLoanSteps.ts';
import { loseWhileOut, takeBack, unitsOut } from './stock.ts';
import { stampOf } from './times.ts';
import { directLoanPath } from './transactionRows.ts';

type Open = { id: number; item_id: number; quantity: number; status: string };
type Stored = Open & Borrower & { item_name: string; equipment_number: string | null };

/** One transaction ends, with all that it handed out. */
export function closeTransaction(call: Call, status: 'returned' | 'lost') {
  const { db, viewer, recordedAt } = call;
  const transaction = db.get<Stored>(
    `SELECT x.id, x.item_id, x.quantity, x.status, x.borrower_learner_id AS learner, x.borrower_user_id AS user,
       x.equipment_number, i.name AS item_name
     FROM inventory_transactions x JOIN inventory_items i ON i.id = x.item_id
     WHERE x.id = :id AND x.school_id = :school AND ${isBorrowerKnown('x')}`,
    { ...knownBorrowers(call), id: pathId(call), school: viewer.school_id },
  );
  if (!transaction) throw notFound('This transaction was not found.');
  if (transaction.status !== 'active') throw new RequestError(422, 'This transaction is closed already.');
  requireLocation(call, 'borrowing');
  const move = status === 'lost' ? loseWhileOut : takeBack;
  if (!move(db, transaction.item_id, transaction.quantity)) {
    throw new RequestError(422, 'The stock of this item no longer fits. Correct its quantity first.');
  }
  const returned_at = status === 'returned' ? stampOf(recordedAt) : null;
  const closed_by = viewer.account.id;
  updateRow(call, 'inventory_transactions', transaction.id, { status, returned_at, closed_by });
  call.event.details = copyText(transaction.item_name, transaction.equipment_number, status);
  settleLoanNews(call, transaction, { id: transaction.item_id, name: transaction.item_name });
  // Whoever brings a thing back knows it; who had what is written off may not.
  if (status === 'lost') {
    notify(call, transaction, {
      title: 'Your borrowed item is recorded as lost',
      body: transaction.item_name,
      path: directLoanPath(transaction.learner),
    });
  }
  return { id: transaction.id, status };
}

type Borrower = { learner: number | null; user: number | null };
type Item = Pick<InventoryItem, 'id' | 'name' | 'unit'>;

/** It may have been lent in the wrong name: nobody is asked for what is back, unless they have another one of the kind. */
function settleLoanNews(call: Call, borrower: Borrower, { id, name }: Pick<Item, 'id' | 'name'>): void {
  const { learner, user } = borrower;
  call.db.run(
    `UPDATE notifications SET read_at = :now WHERE read_at IS NULL AND title = 'You have borrowed: ' || :name
       AND +path = :path AND user_id IN (SELECT id FROM users WHERE id = :user OR student_id = :learner)
       AND NOT EXISTS (SELECT 1 FROM inventory_transactions WHERE status = 'active' AND ${isWith})`,
    { learner, user, item: id, name, path: directLoanPath(learner), now: call.now.toISOString() },
  );
}

type Returned = { units: number; number: string | null };

/**
 * What somebody brings back closes what they have: the piece of that number, then the oldest. A part of a loan becomes one
 * of its own, so that all that was lent stays on record, and the rest stays open.
 */
export function settleReturn(
  call: Call,
  { learner, user }: Borrower,
  item: Item,
  { units, number }: Returned,
): void {
  const { db, now, viewer } = call;
  const open = db.all<Open & Row>(
    `SELECT * FROM inventory_transactions
     WHERE item_id = ? AND status = 'active' AND borrower_learner_id IS ? AND borrower_user_id IS ?
     ORDER BY COALESCE(equipment_number = ? COLLATE NOCASE, 0) DESC, borrow_time, id`,
    [item.id, learner, user, number],
  );
  const out = open.reduce((sum, { quantity }) => sum + quantity, 0);
  if (units > out) {
    throw invalid({
      quantity: [
        `This borrower has ${out} ${item.unit} of ${item.name} without a request. What was requested comes back at the returns desk.`,
      ],
    });
  }
  let left = units;
  for (const { id, ...loan } of open) {
    if (left === 0) break;
    const back = Math.min(left, loan.quantity);
    left -= back;
    const ended = { status: 'returned', returned_at: stampOf(now), closed_by: viewer.account.id };
    if (back === loan.quantity) updateRow(call, 'inventory_transactions', id, ended);
    else {
      insertRow(call, 'inventory_transactions', { ...loan, ...ended, quantity: back });
      updateRow(call, 'inventory_transactions', id, { quantity: loan.quantity - back });
    }
  }
  settleLoanNews(call, { learner, user }, item);
}

/**
 * Whoever counts the shelves does so in the own name, whatever they have borrowed. With all pieces in their place, an open
 * loan was only never closed.
 */
const isOffShelf = ({ viewer }: Call, { user }: Borrower, item: InventoryItem): boolean =>
  user === viewer.account.id || unitsOut(item) === 0;

/** What is disposed of comes back first, or another piece would leave the shelf beside it. */
export function takeBackDisposed(
  call: Call,
  borrower: Borrower,
  item: InventoryItem,
  { units, number }: Returned,
): void {
  if (isOffShelf(call, borrower, item) && !hasPiece(call, borrower, item, number)) return;
  const lent = call.db.get<{ units: number }>(
    `SELECT COALESCE(SUM(quantity), 0) AS units FROM inventory_transactions WHERE status = 'active' AND ${isWith}`,
    withBorrower(borrower, item),
  );
  const back = Math.min(units, lent?.units ?? 0);
  if (back < units && hasRequested(call, borrower, item)) {
    throw stillHas(item, 'Take it back first, at the returns desk.');
  }
  if (back === 0) return;
  settleReturn(call, borrower, item, { units: back, number });
  takeBack(call.db, item.id, back);
}

/** A loss ends the loan of what is lost: recorded by itself, it would take a second piece off the shelf. */
export function refuseLossOfLoan(
  call: Call,
  borrower: Borrower,
  item: InventoryItem,
  number: string | null,
): void {
  const isOut = unitsOut(item) > 0 && hasPiece(call, borrower, item, number);
  if (isOffShelf(call, borrower, item) && !isOut) return;
  const direct = `SELECT 1 FROM inventory_transactions WHERE status = 'active' AND ${isWith}`;
  if (call.db.get(direct, withBorrower(borrower, item))) {
    throw stillHas(item, 'Mark that loan as lost, under “Individual records”.');
  }
  if (hasRequested(call, borrower, item)) {
    throw stillHas(item, 'Mark that loan as lost, at the returns desk.');
  }
}

const isWith = 'borrower_learner_id IS :learner AND borrower_user_id IS :user AND item_id = :item';
const withBorrower = ({ learner, user }: Borrower, item: Item) => ({ learner, user, item: item.id });

/** Whether the piece of that number is out in the borrower's name, without a request. */
const hasPiece = ({ db }: Call, borrower: Borrower, item: Item, number: string | null): boolean =>
  db.get(
    `SELECT 1 FROM inventory_transactions
     WHERE status = 'active' AND ${isWith} AND equipment_number = :number COLLATE NOCASE`,
    { ...withBorrower(borrower, item), number },
  ) !== undefined;

const hasRequested = ({ db }: Call, borrower: Borrower, item: Item): boolean =>
  db.get(
    `SELECT 1 FROM borrowing_requests r JOIN borrowing_request_items q ON q.request_id = r.id
     WHERE r.return_status = 'active' AND ${isWith}`,
    withBorrower(borrower, item),
  ) !== undefined;

const stillHas = ({ name }: Item, what: string) =>
  invalid({ transaction_type: [`This borrower still has ${name}. ${what}`] });
