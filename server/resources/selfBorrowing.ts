/*
 * Lets a learner ask for an inventory item for one of today's classes, and later ask for it to be
 * taken back. Neither step moves stock: each writes a request's state, tells the custodians and
 * answers with the request read afresh. The learner is taken from the account that calls, through
 * ownId, and not from what was sent. Both writes go through `undoable`, each with an SQL condition
 * on the stored request.
 */
import type { BorrowingRequest } from '../../src/resources/borrowing/api.ts';
import { requireLocation } from '../attendance/boundary.ts';
import { momentOf } from '../attendance/recorders.ts';
import type { Routes } from '../core/api.ts';
import { holders } from '../core/callers.ts';
import { insertRow, updateRow } from '../core/changeRow.ts';
import { forbidden, invalid, notFound } from '../core/errors.ts';
import { id, oneOf, optional, readFields, text } from '../core/fields.ts';
import { type Call, pathId } from '../core/request.ts';
import { isNow, undoable } from '../core/undoable.ts';
import { returnCondition } from './inspection.ts';
import { tellCustodians } from './requestNews.ts';
import { readRequest, requestPage } from './requestRows.ts';
import { accountOfTeacher, keyOf, lendableItems, selfBorrowOptions } from './selfBorrowOptions.ts';
import { newSlipToken } from './slipToken.ts';
import { dueTime, stampOf } from './times.ts';
import { sectionOf, todaysClasses } from './todaysClasses.ts';

const borrowers = holders('inventory.self.borrow');

/**
 * Fits an SQL condition on `borrowing_requests` to the shape that `undoable` gets: the handlers
 * answer `{ request }`, while isNow is given the request itself.
 */
const isRequestNow =
  (state: string) =>
  (call: Call, { request }: { request: BorrowingRequest }): boolean =>
    isNow('borrowing_requests', state)(call, request);
const isOver = `approval_status = 'rejected' OR release_status = 'discarded' OR return_status IN ('returned', 'lost')`;

export const selfBorrowingRoutes: Routes = {
  'GET /borrowing/self': borrowers((call) =>
    requestPage(call, { where: ' AND r.borrower_learner_id = :own', values: { own: ownId(call) } }),
  ),
  'GET /borrowing/self/options': borrowers((call) => selfBorrowOptions(call, ownId(call))),
  'GET /borrowing/self/:id': borrowers((call) => readRequest(call, pathId(call))),
  'POST /borrowing/self': undoable(borrowers(requestItem), isRequestNow(isOver)),
  'POST /borrowing/self/:id/return-request': undoable(
    borrowers(requestReturn),
    isRequestNow("return_request_status = 'rejected'"),
  ),
};

/**
 * An account in another viewer mode gets null here even if it has a `student_id`, and is refused
 * like one that has none.
 */
function ownId({ viewer }: Call): number {
  const learner = viewer.viewerMode === 'student' ? viewer.account.student_id : null;
  if (!learner) throw forbidden('Only an enrolled learner borrows here.');
  return learner;
}

/**
 * All checks stand before the first insert, so a refused request leaves no row behind. The request
 * row comes first because its item row needs the new id.
 */
function requestItem(call: Call): { request: BorrowingRequest } {
  const { db, viewer, now, body } = call;
  const learner = ownId(call);
  const sent = readFields(body, {
    item_id: id,
    equipment_number: optional(text(100)),
    serial_number: optional(text(100)),
    item_description: optional(text(2_000)),
    schedule_key: text(40),
    signatory_choice: oneOf('subject_teacher', 'custodian', 'both'),
    purpose: text(),
  });
  requireLocation(call, 'borrowing');
  const section = sectionOf(call, learner);
  const { date } = momentOf(now);
  // The sent key is not taken apart. It is compared with the key made anew for each of today's
  // open classes, so one from another section, or of a class that is closed today, finds nothing.
  // A learner without a section ends in the same refusal.
  const period =
    section && todaysClasses(call, section).find((entry) => keyOf(date, entry) === sent.schedule_key);
  if (!section || !period) throw invalid({ schedule_key: ['Choose one of today’s classes.'] });
  const item = lendableItems(call).find((entry) => entry.id === sent.item_id);
  if (!item) throw invalid({ item_id: ['This item is no longer available. Choose another one.'] });
  // Same learner, class, day and item. A request blocks a second one only until its release is
  // decided: with `release_status` NULL or 'pending' it counts, but once it is rejected, released
  // or discarded the learner may ask again.
  const isSecond = db.get(
    `SELECT 1 FROM borrowing_requests r JOIN borrowing_request_items q ON q.request_id = r.id
     WHERE r.borrower_learner_id = ? AND r.schedule_entry_id = ? AND r.borrow_date = ? AND q.item_id = ?
       AND r.approval_status != 'rejected' AND (r.release_status IS NULL OR r.release_status = 'pending')`,
    [learner, period.id, date, item.id],
  );
  if (isSecond) throw invalid({ item_id: ['You have asked for this item in this class already.'] });

  // Expects `HH:MM`: on 2026-10-06, `09:05` becomes `2026-10-06T09:05:00+08:00`. That is the form
  // stampOf gives, which dueTime needs because it compares the two as texts.
  const at = (time: string) => `${date}T${time}:00+08:00`;
  const created_at = stampOf(now);
  // The two tables have no join condition, but each is held to one id, so at most one row comes
  // back. Its column names are those of the request row, into which it is spread.
  const details = db.get<{ subject_id: number; location_id: number | null }>(
    'SELECT e.subject_id, i.location_id FROM schedule_entries e, inventory_items i WHERE e.id = ? AND i.id = ?',
    [period.id, item.id],
  );
  // A custodian who is also the teacher of the class is no second person to sign. With custodian
  // account 12 and a teacher whose account is 12 this is false, and a sent 'both' is stored as
  // 'subject_teacher'.
  const hasCustodian =
    item.custodian_user_id !== null && item.custodian_user_id !== accountOfTeacher(call, period.teacher_id);
  // The item is due at the end of the class, unless that has passed: asked at 09:10 for a class
  // that ends at 10:00 it is due at 10:00, asked at 10:30 it is due at 11:30.
  const request = insertRow(call, 'borrowing_requests', {
    ...details,
    school_id: viewer.school_id,
    school_year_id: viewer.school_year_id,
    term: period.term,
    borrower_learner_id: learner,
    section_id: section.id,
    schedule_entry_id: period.id,
    supervising_teacher_id: period.teacher_id,
    custodian_user_id: item.custodian_user_id,
    signatory_choice: hasCustodian ? sent.signatory_choice : 'subject_teacher',
    purpose: sent.purpose,
    slip_token: newSlipToken('INV'),
    created_at,
    borrow_date: date,
    usage_start_at: at(period.time_start),
    usage_end_at: at(period.time_end),
    return_due_date: dueTime(at(period.time_end), created_at),
  });
  const piece = { equipment_number: sent.equipment_number, serial_number: sent.serial_number };
  // This insert gets a copy of the event, so that fields set on it here don't replace those of the
  // request on the call's own event. The copy is shallow: nested objects are still shared.
  insertRow({ ...call, event: { ...call.event } }, 'borrowing_request_items', {
    ...piece,
    request_id: request,
    item_id: item.id,
    description: sent.item_description,
  });
  tellCustodians(call, request, 'requests');
  return readRequest(call, request);
}

/**
 * Records the learner's wish only: `return_status` stays 'active' here. After a refusal the
 * learner may ask again, and the new condition and remarks replace the old ones.
 */
function requestReturn(call: Call): { request: BorrowingRequest } {
  const { db, body } = call;
  const learner = ownId(call);
  const request = pathId(call);
  const sent = readFields(body, { condition: returnCondition, remarks: optional(text(2_000)) });
  // With the borrower in the condition, another learner's request is answered like one that
  // doesn't exist.
  const found = db.get<{ return_status: string | null; return_request_status: string | null }>(
    'SELECT return_status, return_request_status FROM borrowing_requests WHERE id = ? AND borrower_learner_id = ?',
    [request, learner],
  );
  if (!found) throw notFound('This borrowing request was not found.');
  // This also stops a request whose `return_status` is still NULL, not just one that has ended.
  if (found.return_status !== 'active') throw invalid({ condition: ['You don’t have this item any more.'] });
  if (found.return_request_status === 'pending') {
    throw invalid({ condition: ['Your return already waits to be checked.'] });
  }
  requireLocation(call, 'borrowing');
  updateRow(call, 'borrowing_requests', request, {
    return_request_status: 'pending',
    return_requested_at: stampOf(call.now),
    return_request_condition: sent.condition,
    return_request_remarks: sent.remarks,
    // Why it was sent back is answered by this.
    return_remarks: null,
  });
  const isLost = sent.condition === 'lost';
  tellCustodians(call, request, 'returns', isLost ? 'A learner reports an item lost' : undefined);
  return readRequest(call, request);
}
