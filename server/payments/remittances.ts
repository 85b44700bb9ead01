/*
 * Moves collected cash from a teacher to whoever may accept it, and keeps the payments in step.
 * Handing over bundles held payments into a pending remittance and marks them as on their way; the
 * review then makes them official or gives them back, after which they can be handed over again.
 * Both read the remittance back once their writes are done, and from that come the answer, the
 * audit entry and the news. When the treasurer changes, waiting remittances are announced anew, in
 * the school year of each. Sums are added in centavos and leave in pesos.
 */
import { pesoText } from '../../src/payments/money.ts';
import type { Remittance, RemittanceLine } from '../../src/payments/records.ts';
import { notify } from '../app/notify.ts';
import type { Routes } from '../core/api.ts';
import { paymentReaders } from '../core/callers.ts';
import { forbidden, invalid, notFound, RequestError } from '../core/errors.ts';
import { ids, optional, readFields, recentDate, text } from '../core/fields.ts';
import { groupedBy } from '../core/lists.ts';
import { manyRows } from '../core/manyRows.ts';
import { type Call, pathId } from '../core/request.ts';
import { newSerialNumber } from '../core/serialNumber.ts';
import { isNow, undoable } from '../core/undoable.ts';
import type { Account } from '../core/viewer.ts';
import { idList, inPresentYear } from '../directory/reach.ts';
import { governsPayments, isTreasurer, type PaymentAccess, paymentAccess } from './access.ts';
import { decision, method } from './fields.ts';
import { linkTo, remittancePath, settlePaymentNews, tellTreasurer } from './news.ts';
import { inYearOf } from './schoolYear.ts';
import { hasCollectorLeft } from './storedPayments.ts';

/** Cash on its way from the teacher to the treasurer. */
export const remittanceRoutes: Routes = {
  'GET /payments/remittances': paymentReaders(listRemittances),
  'POST /payments/remittances': undoable(
    paymentReaders(inYearOf('payment', remit, ({ body }) => [body.collection_ids].flat()[0])),
    isNow('payment_remittances', "status = 'returned'"),
  ),
  'POST /payments/remittances/:id/review': paymentReaders(inYearOf('remittance', review)),
};

/**
 * A row of `selectRemittances`. `teacher`, `teacher_id` and `parent_id` describe whoever handed
 * the money over, `treasurer` whoever reviewed it, which needn't be the treasurer in office.
 */
type Stored = {
  id: number;
  remittance_number: string;
  date: string;
  method: string;
  remarks: string | null;
  status: string;
  remitted_by: number;
  teacher: string;
  /** A teacher may be the treasurer, as designate or as a parent. */
  teacher_id: number | null;
  parent_id: number | null;
  treasurer: string | null;
  reviewed_at: string | null;
};

/**
 * The reviewer is joined loosely because there is none while a remittance is pending; a plain join
 * would hide those rows. Callers append their own conditions, so this must end where a WHERE or
 * another JOIN can follow.
 */
const selectRemittances = `SELECT r.*, u.parent_id, u.teacher_id, u.spoken_name AS teacher,
    t.spoken_name AS treasurer
  FROM payment_remittances r JOIN users u ON u.id = r.remitted_by LEFT JOIN users t ON t.id = r.reviewed_by`;

/** A teacher sees the own, the treasurer and the office all of them. */
function listRemittances(call: Call): Remittance[] {
  const { db, viewer } = call;
  const access = paymentAccess(call);
  // The first flag lifts the limit to own remittances. The comparison in the ordering gives 1 or
  // 0, so descending puts the pending ones on top.
  const found = db.all<Stored>(
    `${selectRemittances} WHERE r.school_id = ? AND r.school_year_id = ? AND (? OR r.remitted_by = ?)
     ORDER BY r.status = 'pending' DESC, r.date DESC, r.id DESC`,
    [viewer.school_id, viewer.school_year_id, access.isOffice || access.isTreasurer, viewer.account.id],
  );
  return describe(call, found, access);
}

/** Nobody accepts the money that they hand over: what the treasurer has collected goes to the head's office. */
function mayAccept(
  call: Call,
  access: Pick<PaymentAccess, 'isTreasurer'>,
  { remitted_by, ...teacher }: Stored,
): boolean {
  // This comes first, so that being the treasurer doesn't help with one's own cash.
  if (remitted_by === call.viewer.account.id) return false;
  // The second way is only for cash of the treasurer: those who govern payments can't accept what
  // an ordinary teacher hands over.
  return access.isTreasurer || (governsPayments(call.viewer) && isTreasurer(call, teacher));
}

function describe(
  call: Call,
  remittances: Stored[],
  access: Pick<PaymentAccess, 'isTreasurer'>,
): Remittance[] {
  const { db } = call;
  type Line = RemittanceLine & { remittance_id: number; amount: number };
  // One query fetches the lines of all the remittances, which are grouped afterwards, instead of
  // one query per remittance. The column names stand in the order of the SELECT.
  const lines = manyRows<Line>(
    db,
    ['remittance_id', 'collection_id', 'student_name', 'payment_title', 'amount'],
    `SELECT r.remittance_id, p.id AS collection_id, l.list_name AS student_name,
       c.title AS payment_title, r.amount
     FROM payment_remittance_lines r JOIN payments p ON p.id = r.payment_id
     JOIN learners l ON l.id = p.learner_id JOIN payment_categories c ON c.id = p.category_id
     WHERE r.remittance_id IN (SELECT value FROM json_each(:remittances)) ORDER BY l.sort_name, p.id`,
    { remittances: idList(remittances.map(({ id }) => id)) },
  );
  const linesOf = groupedBy(lines, ({ remittance_id }) => remittance_id);
  return remittances.map((stored) => {
    // The total is added up in centavos and divided once: 10 and 20 give exactly 0.3, while 0.1 +
    // 0.2 in pesos would not.
    const own = linesOf.get(stored.id) ?? [];
    return {
      id: stored.id,
      remittance_number: stored.remittance_number,
      date: stored.date,
      method: stored.method as Remittance['method'],
      remarks: stored.remarks,
      status: stored.status,
      remitted_by: { name: stored.teacher },
      treasurer: stored.treasurer ? { name: stored.treasurer } : null,
      reviewed_at: stored.reviewed_at,
      lines: own.map(({ remittance_id: _, amount, ...line }) => ({ ...line, amount: amount / 100 })),
      total_amount: own.reduce((sum, { amount }) => sum + amount, 0) / 100,
      can_review: stored.status === 'pending' && mayAccept(call, access, stored),
    };
  });
}

/** As it is after a write, which the audit log names with its sum. */
function written(call: Call, id: number, done: string): Remittance {
  // Reads the row again, so status, reviewer and lines are those just stored. Call it only after
  // the writes, or the answer and the audit entry show the former state.
  const [remittance] = describe(
    call,
    call.db.all<Stored>(`${selectRemittances} WHERE r.id = ?`, [id]),
    paymentAccess(call),
  );
  if (!remittance) throw notFound();
  const { remittance_number, total_amount } = remittance;
  call.event.details = `${remittance_number}: ${pesoText(total_amount)} ${done}`;
  return remittance;
}

/**
 * The total is in pesos already, since `describe` has divided it.
 */
const newsOf = ({ remittance_number, remitted_by, total_amount }: Remittance) =>
  [remittance_number, remitted_by?.name, pesoText(total_amount)].join(' · ');

function remit(call: Call): Remittance {
  const { db, viewer, now } = call;
  paymentAccess(call);
  const sent = readFields(call.body, {
    collection_ids: ids,
    remittance_date: recentDate(now),
    remittance_method: method,
    remarks: optional(text(1_000)),
  });
  // Without this an id sent twice would fail the count below: 4, 4, 7 must become two ids to match
  // two rows.
  const chosen = [...new Set(sent.collection_ids)];
  // Cash counts as held by the viewer who collected it, and for those who govern payments also if
  // its collector has left. The route sets the viewer's school year by the first payment chosen,
  // so payments of another year drop out here.
  const held = db.all<{ id: number; amount: number }>(
    `SELECT p.id, p.amount FROM payments p JOIN payment_categories c ON c.id = p.category_id
     LEFT JOIN users u ON u.id = p.collected_by
     WHERE p.id IN (SELECT value FROM json_each(:chosen)) AND p.archived_at IS NULL AND p.custody = 'teacher_held'
       AND (p.collected_by = :viewer OR (:governs AND ${hasCollectorLeft}))
       AND c.school_id = :school AND c.school_year_id = :year`,
    {
      chosen: idList(chosen),
      viewer: viewer.account.id,
      governs: governsPayments(viewer),
      school: viewer.school_id,
      year: viewer.school_year_id,
    },
  );
  // A single payment that drops out refuses the whole remittance, so nobody hands over less than
  // they chose without noticing.
  if (chosen.length === 0 || held.length < chosen.length) {
    throw invalid({
      collection_ids: ['Choose cash that you hold. Some of it may have been remitted meanwhile.'],
    });
  }
  // The status isn't given, and the schema makes it 'pending'.
  const remittance = db.run(
    `INSERT INTO payment_remittances (school_id, school_year_id, remittance_number, date, method, remarks, remitted_by)
     VALUES (?, ?, ?, ?, ?, ?, ?)`,
    [
      viewer.school_id,
      viewer.school_year_id,
      newSerialNumber('REM', sent.remittance_date),
      sent.remittance_date,
      sent.remittance_method,
      sent.remarks,
      viewer.account.id,
    ],
  ).id;
  for (const payment of held) {
    // The amount is copied into the line, and later totals are added up from these copies.
    db.run('INSERT INTO payment_remittance_lines VALUES (?, ?, ?)', [remittance, payment.id, payment.amount]);
    // From here on the query above no longer finds the payment, so it can't go into a second
    // remittance unless this one is returned.
    db.run("UPDATE payments SET custody = 'remittance_pending' WHERE id = ?", [payment.id]);
  }
  // The total is summed from the lines, so they must be stored by now.
  const submitted = written(call, remittance, 'submitted');
  tellTreasurer(call, { id: remittance, remitted_by: viewer.account.id }, newsOf(submitted));
  return submitted;
}

/**
 * Whoever takes over as treasurer learns of the cash that waits, also from former years, and the head's office while nobody
 * does; who had the office before has no more to do with it.
 */
export function tellNewTreasurer(call: Call): void {
  const { db, viewer } = call;
  // Years that start after the viewer's are left out, while earlier ones and the viewer's own
  // count.
  const waiting = db.all<Stored & { school_year_id: number }>(
    `${selectRemittances} JOIN school_years y ON y.id = r.school_year_id
     WHERE r.school_id = ? AND r.status = 'pending'
       AND y.start_date <= (SELECT start_date FROM school_years WHERE id = ?) ORDER BY r.id`,
    [viewer.school_id, viewer.school_year_id],
  );
  for (const { school_year_id, ...remittance } of waiting) {
    // A copy for each remittance, so that its news is handled in its own school year and the
    // caller's viewer keeps the present one.
    const ofItsYear = { ...call, viewer: { ...viewer, school_year_id } };
    // The access given here only affects `can_review`, which the text of the news doesn't use.
    const [body = ''] = describe(ofItsYear, [remittance], { isTreasurer: false }).map(newsOf);
    settlePaymentNews(ofItsYear, remittancePath(remittance.id));
    tellTreasurer(ofItsYear, remittance, body);
  }
}

/** When a treasurer's account is closed, or opened again, the cash that waits goes to whoever sees to it now. */
export function passOnCash(call: Call, account: Account): void {
  // The account's own school counts, and the viewer's only if the account has none. Both the test
  // for the treasurer and the search for waiting cash then use that school.
  const school_id = account.school_id ?? call.viewer.school_id;
  const ofSchool = inPresentYear({ ...call, viewer: { ...call.viewer, school_id } });
  // For an account that isn't the treasurer's in the present year nothing happens.
  if (isTreasurer(ofSchool, account)) tellNewTreasurer(ofSchool);
}

/** With the death of a treasurer the seat is vacant, and the head's office sees to the cash that waits. */
export function passOnCashOfParent(call: Call, parent: number): void {
  const seat = "SELECT 1 FROM officers WHERE body = 'gpta' AND position = 'treasurer' AND person_id = ?";
  // A parent without that seat changes nothing, so this can be called for any parent.
  if (call.db.get(seat, [parent])) tellNewTreasurer(inPresentYear(call));
}

/** Only with the treasurer's word does the money count as paid; what is returned is with the teacher again. */
function review(call: Call): Remittance {
  const { db, viewer, now } = call;
  const access = paymentAccess(call);
  // The school is part of the search, so a remittance of another school is answered as not found.
  const stored = db.get<Stored>(`${selectRemittances} WHERE r.id = ? AND r.school_id = ?`, [
    pathId(call),
    viewer.school_id,
  ]);
  if (!stored) throw notFound('This remittance was not found.');
  if (!mayAccept(call, access, stored)) {
    throw forbidden(
      'The GPTA treasurer accepts what others hand over, and the school head what the treasurer does.',
    );
  }
  // A second review would move payments that may have gone into a new remittance since, so only a
  // pending one goes on.
  if (stored.status !== 'pending') throw new RequestError(422, 'This remittance has already been reviewed.');
  const isApproved = readFields(call.body, { decision }).decision === 'approve';
  db.run('UPDATE payment_remittances SET status = ?, reviewed_by = ?, reviewed_at = ? WHERE id = ?', [
    isApproved ? 'approved' : 'returned',
    viewer.account.id,
    now.toISOString(),
    stored.id,
  ]);
  // Approved payments become official and are in nobody's custody. Returned ones are
  // 'teacher_held' again, which is what `remit` looks for. This must precede the update of the
  // claims, which checks that no payment is still unofficial: a claim whose two payments travel in
  // two remittances is verified only with the second approval.
  db.run(
    `UPDATE payments SET status = ?, custody = ?
     WHERE id IN (SELECT payment_id FROM payment_remittance_lines WHERE remittance_id = ?)`,
    [isApproved ? 'official_paid' : 'pending_remittance', isApproved ? null : 'teacher_held', stored.id],
  );
  // A receipt that was accepted as cash is settled with the last of its payments.
  db.run(
    `UPDATE payment_claims SET status = 'verified' WHERE status = 'pending_remittance'
       AND id IN (SELECT p.claim_id FROM payment_remittance_lines r JOIN payments p ON p.id = r.payment_id
         WHERE r.remittance_id = ?)
       AND NOT EXISTS (SELECT 1 FROM payments p WHERE p.claim_id = payment_claims.id AND p.status <> 'official_paid')`,
    [stored.id],
  );
  const reviewed = written(call, stored.id, isApproved ? 'approved' : 'returned');
  const path = remittancePath(stored.id);
  // News about this remittance is settled by its path before its sender hears of the outcome.
  settlePaymentNews(call, path);
  notify(
    call,
    { user: stored.remitted_by },
    {
      title: isApproved ? 'The treasurer has accepted your cash' : 'Your cash was returned to you',
      body: newsOf(reviewed),
      path: linkTo(call, path),
      tone: isApproved ? 'success' : 'warning',
    },
  );
  return reviewed;
}
