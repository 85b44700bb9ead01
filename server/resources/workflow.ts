/*
 * Moves a borrowing request through its stages: handing out or discarding while the release is
 * pending, then taking back or rejecting a return while the loan is active. Single and bulk calls
 * meet in `take`, which reads the request within the caller's reach, loads its items and runs the
 * step chosen by name. A step checks the stored stage before it touches stock or rows, and writes
 * the request through `finish`. A refusal comes back as text, which becomes a 422 for one request
 * and a skipped entry in bulk; a failure halfway through the items is thrown.
 */
import type { BulkActionResult } from '../../src/resources/borrowing/api.ts';
import { updateRow } from '../core/changeRow.ts';
import type { SqlValue } from '../core/database.ts';
import { invalid, RequestError } from '../core/errors.ts';
import { ids, oneOf, optional, readFields, text } from '../core/fields.ts';
import { type Call, pathId } from '../core/request.ts';
import { checklist, condition, returnCondition } from './inspection.ts';
import { boundSerial, isPieceOut, noteCondition } from './pieces.ts';
import { settleDesk, tellBorrower, tellOfLoan } from './requestNews.ts';
import { isInReach, readRequest, requestReach } from './requestRows.ts';
import { handOut, loseWhileOut, takeBack } from './stock.ts';
import { dueTime, stampOf } from './times.ts';

type Stored = {
  id: number;
  release_status: string | null;
  return_status: string | null;
  return_request_status: string | null;
  return_requested_at: string | null;
  return_request_condition: string | null;
  return_due_date: string;
  usage_end_at: string | null;
};
/**
 * `id` is the row within the request and `item_id` the item in the inventory, so two rows may
 * share an `item_id`. The query multiplies `available_qty` by `is_active`, so an item whose flag
 * is 0 has none available.
 */
type Lent = {
  id: number;
  item_id: number;
  name: string;
  quantity: number;
  available_qty: number;
  equipment_number: string | null;
  serial_number: string | null;
};

/** A step says why it can't be taken, and then has changed nothing; null when it is done. */
type Step = (call: Call, request: Stored, items: Lent[], inBulk: boolean) => string | null;

const steps = { release, discard, return: takeBackItems, reject } satisfies Record<string, Step>;
type WorkflowStep = keyof typeof steps;

const stageHasPassed = 'This request is no longer at the stage that this step needs.';

function take(call: Call, id: number, step: WorkflowStep, inBulk: boolean): string | null {
  const { db } = call;
  // A request out of the caller's reach gives no row, so it gets the same answer as one that
  // doesn't exist.
  const request = db.get<Stored>(`SELECT r.* FROM borrowing_requests r WHERE r.id = :id AND ${isInReach}`, {
    ...requestReach(call),
    id,
  });
  if (!request) return 'This borrowing request was not found.';
  const items = db.all<Lent>(
    `SELECT q.id, q.item_id, i.name, q.quantity, i.available_qty * i.is_active AS available_qty, q.equipment_number, q.serial_number
     FROM borrowing_request_items q JOIN inventory_items i ON i.id = q.item_id WHERE q.request_id = ? ORDER BY q.id`,
    [id],
  );
  return steps[step](call, request, items, inBulk);
}

export function takeStep(call: Call, step: WorkflowStep) {
  const id = pathId(call);
  const { items_summary } = readRequest(call, id).request;
  const problem = take(call, id, step, false);
  if (problem) throw new RequestError(422, problem);
  call.event.details = `#${id} ${items_summary}: ${step}`;
  return readRequest(call, id);
}

export function takeSteps(call: Call, actions: Record<string, WorkflowStep>): BulkActionResult {
  // The keys of `actions` are the words that a client may send, and the log keeps that word and
  // not the step's name. The requests share one body, so the same condition and remark go to each
  // of them.
  const asked = readFields(call.body, { action: oneOf(...Object.keys(actions)), ids });
  const step = actions[asked.action];
  return oneByOne(call, asked, (id) => (step ? take(call, id, step, true) : stageHasPassed));
}

/** Each request for itself: what `act` can't be done with stays as it is, and it is said why. */
export function oneByOne(
  { event }: Call,
  { ids: requests, action }: { ids: number[]; action: string },
  act: (id: number) => string | null,
): BulkActionResult {
  const processed_ids: number[] = [];
  const skipped: BulkActionResult['skipped'] = [];
  // A repeated id is taken once: 4, 4, 7 gives two turns. A second turn at 4 would find its stage
  // passed and report it as skipped after it was processed. What `act` throws isn't caught here
  // and ends the whole run.
  for (const id of new Set(requests)) {
    const reason = act(id);
    if (reason === null) processed_ids.push(id);
    else skipped.push({ id, reason });
  }
  event.details = `${processed_ids.map((id) => `#${id}`).join(', ') || 'none'}: ${action}`;
  return {
    processed_count: processed_ids.length,
    failed_count: skipped.length,
    processed_ids,
    skipped,
  };
}

const notes = { remarks: optional(text(5_000)) };

/** Someone whose request is turned down must learn why. */
function reasonOf({ body }: Call): string {
  const { remarks } = readFields(body, notes);
  if (!remarks) throw invalid({ remarks: ['A reason is required.'] });
  return remarks;
}

function release(call: Call, request: Stored, items: Lent[]): string | null {
  const { db, body, viewer, recordedAt } = call;
  const { remarks, ...state } = readFields(body, {
    ...notes,
    release_condition: optional(condition, 'good'),
    condition_checklist: checklist('item'),
  });
  if (request.release_status !== 'pending') return stageHasPassed;
  // Sums the rows of the same item, as each row alone may fit while all together don't: with 4
  // left, rows of 2 and 3 want 5 and are refused.
  const wanted = (item: number) =>
    items.reduce((units, { item_id, quantity }) => units + (item_id === item ? quantity : 0), 0);
  const missing = items.find(({ item_id, available_qty }) => available_qty < wanted(item_id));
  if (missing) return `${missing.name}: only ${missing.available_qty} left. The request stays in the queue.`;
  const taken = items.find(({ item_id, equipment_number }) => isPieceOut(db, item_id, equipment_number));
  if (taken) {
    return `${taken.name}: ${taken.equipment_number} is still with a borrower. The request stays in the queue.`;
  }
  for (const item of items) {
    // Items before this one may be handed out already, so a failure here is thrown: a returned
    // text would promise that nothing was changed.
    if (!handOut(db, item.item_id, item.quantity))
      throw new RequestError(422, `${item.name}: not enough is left.`);
    updateRow(call, 'borrowing_request_items', item.id, {
      serial_number: boundSerial(db, item.item_id, item),
      release_condition: state.release_condition,
      release_condition_checklist: state.condition_checklist,
    });
  }
  const released_at = stampOf(recordedAt);
  // Replaces the date on the request with the one worked out from it and the time of release;
  // `tellOfLoan` gets this same value.
  const return_due_date = dueTime(request.return_due_date, released_at);
  finish(call, request, {
    release_status: 'released',
    released_at,
    released_by: viewer.account.id,
    release_remarks: remarks,
    return_status: 'active',
    return_due_date,
  });
  tellOfLoan(call, request.id, return_due_date);
  return null;
}

function discard(call: Call, request: Stored): string | null {
  const reason = reasonOf(call);
  // A request that is still pending has had nothing handed out, so there is no stock to put back.
  if (request.release_status !== 'pending') return stageHasPassed;
  finish(call, request, { release_status: 'discarded', release_remarks: reason });
  tellBorrower(call, request.id, 'Your borrowing request was discarded', reason);
  return null;
}

function takeBackItems(call: Call, request: Stored, items: Lent[], inBulk: boolean): string | null {
  const { db, body, viewer, recordedAt } = call;
  const { remarks, ...state } = readFields(body, {
    ...notes,
    return_condition: optional(returnCondition, 'good'),
    condition_checklist: checklist('item'),
  });
  if (request.return_status !== 'active') return stageHasPassed;
  const isLost = state.return_condition === 'lost';
  const awaitsCheck = request.return_request_status === 'pending';
  // A report counts only while its check is pending; after `reject` the former one is ignored, and
  // so is its time.
  const reported = awaitsCheck ? request.return_request_condition : null;
  // Whoever brings a thing back in time isn't late because it is looked at later. Who reports a loss brings nothing.
  const cameBackAt =
    (awaitsCheck && reported !== 'lost' && request.return_requested_at) || stampOf(recordedAt);
  // One body serves the whole run, so a reported loss or damage must match the condition in it.
  // With 'damaged' reported and the default 'good' sent, the request is skipped; with 'damaged'
  // sent it goes on. A single step may decide against the report.
  if (inBulk && (reported === 'lost' || reported === 'damaged') && reported !== state.return_condition) {
    return `The borrower reports this item ${reported}: check it by itself.`;
  }
  for (const item of items) {
    const move = isLost ? loseWhileOut : takeBack;
    if (!move(db, item.item_id, item.quantity)) {
      throw new RequestError(422, `${item.name}: its stock no longer fits. Correct its quantity first.`);
    }
    if (!isLost) noteCondition(db, item.item_id, item.equipment_number, state.return_condition);
    updateRow(call, 'borrowing_request_items', item.id, {
      return_condition: state.return_condition,
      // Nobody has looked at what is lost.
      return_condition_checklist: isLost ? null : state.condition_checklist,
    });
  }
  // A loss has no time of return, yet `returned_by` still names the account that recorded it.
  finish(call, request, {
    return_status: isLost ? 'lost' : 'returned',
    return_request_status: null,
    returned_at: isLost ? null : cameBackAt,
    returned_by: viewer.account.id,
    return_remarks: remarks,
  });
  settleDesk(call, request.id, 'returns');
  const news = isLost ? 'Your borrowed item is recorded as lost' : 'Your return is accepted';
  tellBorrower(call, request.id, news, remarks);
  return null;
}

function reject(call: Call, request: Stored): string | null {
  const reason = reasonOf(call);
  if (request.return_status !== 'active' || request.return_request_status !== 'pending')
    return stageHasPassed;
  // `return_status` stays active and the stock untouched, so the items still count as lent and can
  // be taken back later.
  finish(call, request, { return_request_status: 'rejected', return_remarks: reason });
  settleDesk(call, request.id, 'returns');
  tellBorrower(call, request.id, 'Your return needs correction', reason);
  return null;
}

function finish(call: Call, { id }: Stored, changes: Record<string, SqlValue>): void {
  updateRow(call, 'borrowing_requests', id, changes);
}
