/*
 * Records what happens to inventory items at the counter, from loans to deliveries and losses, and
 * lists these records. A new record is read and checked, its kind looked up for the stock move and
 * the state it leaves, open loans of the borrower are settled or stand in its way, and then the
 * stock moves and the row is written. Whoever still has the item afterwards gets a notice. Single
 * loans are ended by closeTransaction.
 */
import { notify } from '../app/notify.ts';
import { requireLocation } from '../attendance/boundary.ts';
import type { Routes } from '../core/api.ts';
import { lenders } from '../core/callers.ts';
import { insertRow } from '../core/changeRow.ts';
import { invalid } from '../core/errors.ts';
import { date, id, oneOf, optional, readFields, text, wholeNumber } from '../core/fields.ts';
import type { Call } from '../core/request.ts';
import { isNow, undoable } from '../core/undoable.ts';
import { requireLearner } from '../directory/learnerInReach.ts';
import { condition } from './inspection.ts';
import { requireItem } from './itemRows.ts';
import { copyText } from './libraryLoanSteps.ts';
import { conditionsOf } from './lists.ts';
import { boundSerial, isPieceOut } from './pieces.ts';
import { bringBack } from './requestNews.ts';
import { addNew, handOut, takeBack, writeOff } from './stock.ts';
import { dayAndTime, localTime, minutesAfter, stampOf } from './times.ts';
import { presentTeacher } from './todaysClasses.ts';
import { closeTransaction, refuseLossOfLoan, settleReturn, takeBackDisposed } from './transactionReturns.ts';
import { directLoanPath, transactionMatches, transactionPage, transactionStatus } from './transactionRows.ts';

export const transactionRoutes: Routes = {
  'GET /inventory/transactions': lenders(listTransactions),
  'POST /inventory/transactions': undoable(lenders(recordTransaction), hasEnded),
  'POST /inventory/transactions/:id/return': lenders((call) => closeTransaction(call, 'returned')),
  'POST /inventory/transactions/:id/lost': lenders((call) => closeTransaction(call, 'lost')),
};

/** What each kind does to the stock, and the state that it leaves. */
const kinds = {
  borrow: { move: handOut, status: 'active' },
  release: { move: handOut, status: 'active' },
  transfer: { move: handOut, status: 'active' },
  repair: { move: handOut, status: 'active' },
  return: { move: takeBack, status: 'returned' },
  receive: { move: addNew, status: 'returned' },
  dispose: { move: writeOff, status: 'returned' },
  lost: { move: writeOff, status: 'lost' },
} as const;
type Kind = keyof typeof kinds;
/**
 * The keys are also the values a caller may send, so a kind added above is accepted at once.
 */
const transactionTypes = Object.keys(kinds) as Kind[];

function listTransactions(call: Call) {
  const asked = readFields(call.query, {
    q: optional(text()),
    status: optional(text(20)),
    transaction_type: optional(text(20)),
    date: optional(date),
  });
  // The day is cut from the stored text, which is Manila time: `2026-10-06T00:30:00+08:00` counts
  // for October 6, though it is still October 5 in UTC.
  return transactionPage(
    call,
    conditionsOf({
      q: [transactionMatches, asked.q],
      status: transactionStatus(asked.status),
      type: ['x.transaction_type = :type', asked.transaction_type],
      date: ['substr(x.borrow_time, 1, 10) = :date', asked.date],
    }),
  );
}

/**
 * The status is the one at the time of recording; it doesn't follow the row when the loan is
 * closed later.
 */
type Recorded = { id: number; status: string };

/** What was closed from the start, such as a delivery, has nothing to end. */
function hasEnded(call: Call, recorded: Recorded): boolean {
  // The first test looks at the answer given then, the second at the row as it is now. Only a
  // record that began as active is looked up.
  return (
    recorded.status === 'active' && isNow('inventory_transactions', "status <> 'active'")(call, recorded)
  );
}

function recordTransaction(call: Call): Recorded {
  const { db, viewer, now, body } = call;
  const { item_id, transaction_type, quantity, ...sent } = readFields(body, {
    item_id: id,
    transaction_type: oneOf(...transactionTypes),
    quantity: optional(wholeNumber(1, 100_000), 1),
    lender_user_id: optional(id),
    purpose: optional(text()),
    remarks: optional(text(2_000)),
    equipment_number: optional(text(100)),
    serial_number: optional(text(100)),
    release_condition: optional(condition, 'good'),
  });
  requireLocation(call, 'borrowing');
  const item = requireItem(call, item_id);
  if (!item.is_active) throw invalid({ item_id: ['This item is no longer in use.'] });
  const borrower = borrowerOf(call);
  // Only these two heed the item's longest lending time. A transfer or repair hands out as well,
  // but passes 0, which means no limit.
  const isLent = transaction_type === 'borrow' || transaction_type === 'release';
  const times = timesOf(call, borrower.learner !== null, isLent ? item.max_borrow_hours : 0);
  const kind = kinds[transaction_type];
  // What is used up doesn't come back, so nobody is asked for it.
  const isUsedUp = item.is_consumable && kind.move === handOut;
  // Of 20 pens with 12 on the shelf, a release of 5 leaves 15 and 7, and the record is closed from
  // the start. Kinds that don't hand out keep their own move.
  const { move, status } = isUsedUp ? { move: writeOff, status: 'returned' } : kind;
  const back = { units: quantity, number: sent.equipment_number };
  // settleReturn closes loans without touching the stock; the move below puts the units back on
  // the shelf.
  if (transaction_type === 'return') settleReturn(call, borrower, item, back);
  // This one does move the stock. With 10 owned, 8 on the shelf and 2 lent to this borrower,
  // disposing of those 2 first makes it 10 and 10, then the write-off 8 and 8. Without it, 8 and 6
  // would remain, as if 2 were still out.
  if (transaction_type === 'dispose') takeBackDisposed(call, borrower, item, back);
  if (transaction_type === 'lost') refuseLossOfLoan(call, borrower, item, back.number);
  // Must follow the steps above, as takeBackDisposed may just have closed the loan of this very
  // piece. Consumables that are handed out have the status 'returned' and skip the check.
  const isGone = status === 'active' || ['dispose', 'lost'].includes(transaction_type);
  if (isGone && isPieceOut(db, item.id, sent.equipment_number)) {
    throw invalid({ equipment_number: [`${sent.equipment_number} is still with a borrower.`] });
  }
  // The move checks and changes in one statement: with 3 on the shelf, handing out 4 changes
  // nothing and answers false. The row is written only after it succeeds.
  if (!move(db, item.id, quantity)) {
    throw invalid({
      quantity: [`Only ${item.available_qty} ${item.unit} of ${item.name} are available.`],
    });
  }
  // `sent` is spread first, so that the fields below win, such as the serial number from
  // boundSerial. The learner's present teacher counts as lender only if no lender was named.
  const transaction = insertRow(call, 'inventory_transactions', {
    ...sent,
    ...times,
    borrower_learner_id: borrower.learner,
    borrower_user_id: borrower.user,
    serial_number: boundSerial(db, item.id, sent),
    school_id: viewer.school_id,
    item_id: item.id,
    transaction_type,
    quantity,
    status,
    returned_at: status === 'returned' ? stampOf(now) : null,
    processed_by: viewer.account.id,
    lender_teacher_id:
      sent.lender_user_id || !borrower.learner ? null : presentTeacher(call, borrower.learner),
  });
  call.event.details = copyText(item.name, sent.equipment_number, transaction_type);
  if (status === 'active') {
    // settleLoanNews finds this notice by its title and path, so a change of either must be made
    // there too.
    notify(call, borrower, {
      title: `You have borrowed: ${item.name}`,
      body: `${bringBack(item.location_name)} by ${dayAndTime(times.due_time)}.`,
      path: directLoanPath(borrower.learner),
    });
  }
  return { id: transaction, status };
}

/**
 * Exactly one of the two ids is set, the other is null. The type is read first, because it decides
 * which id is required.
 */
function borrowerOf(call: Call): { learner: number | null; user: number | null } {
  const { db, viewer, body } = call;
  const { borrower_type } = readFields(body, { borrower_type: oneOf('student', 'teacher', 'staff') });
  if (borrower_type === 'student') {
    const { borrower_student_id } = readFields(body, { borrower_student_id: id });
    return { learner: requireLearner(call, borrower_student_id).id, user: null };
  }
  const { borrower_user_id: user } = readFields(body, { borrower_user_id: id });
  // An account that belongs to a learner is refused here, so that learners are recorded by their
  // learner id.
  const found = db.get('SELECT 1 FROM users WHERE id = ? AND school_id = ? AND student_id IS NULL', [
    user,
    viewer.school_id,
  ]);
  if (!found) throw invalid({ borrower_user_id: ['This account was not found.'] });
  return { learner: null, user };
}

/** A learner borrows from now on for the time allowed; whoever works here names both times. */
function timesOf({ body, now }: Call, isLearner: boolean, mostHours: number) {
  const { duration_allowed_mins } = readFields(body, {
    duration_allowed_mins: optional(wholeNumber(1, 525_600), 60),
  });
  // Times sent for a learner are ignored, not refused: the loan starts now and lasts the allowed
  // minutes, 60 if none are given.
  const sent = isLearner
    ? { borrow_time: null, due_time: null }
    : readFields(body, { borrow_time: optional(localTime), due_time: optional(localTime) });
  const borrow_time = sent.borrow_time ?? stampOf(now);
  const due_time = sent.due_time ?? minutesAfter(borrow_time, duration_allowed_mins);
  // Both are stamps in Manila time, so comparing them as texts compares the moments. Equal times
  // are refused too.
  if (due_time <= borrow_time)
    throw invalid({ due_time: ['The return is due before the borrowing starts.'] });
  // The limit itself is allowed: with 4 hours from 09:00, a return at 13:00 passes and one at
  // 13:01 doesn't.
  if (mostHours > 0 && due_time > minutesAfter(borrow_time, mostHours * 60)) {
    throw invalid({ due_time: [`This item is lent for at most ${mostHours} hours.`] });
  }
  return { borrow_time, due_time };
}
