/*
 * Records, corrects and archives the cash that an account receives for a learner. A new payment
 * passes the checks on rights, parent and receipt number before the ledger inserts it, and is then
 * read back for the answer and the news. Corrections and archiving first go through one shared
 * gate, which admits only unclaimed cash still in a teacher's hands, and then check a narrower
 * right of their own. Amounts are centavos in the database, but pesos where they are compared with
 * what the client sent. Every route leaves its summary in the call's event.
 */
import { moneyText } from '../../src/payments/money.ts';
import { noFamilyText } from '../../src/payments/payers.ts';
import type { RecordedCash } from '../../src/payments/records.ts';
import { type News, notify } from '../app/notify.ts';
import type { Routes } from '../core/api.ts';
import { nameLearner } from '../core/audit.ts';
import { paymentReaders } from '../core/callers.ts';
import { changedNames, fieldWords, requireSeen, upToDateBody } from '../core/changes.ts';
import { forbidden, invalid, notFound, overtaken, RequestError } from '../core/errors.ts';
import { id, optional, readFields, recentDate, text } from '../core/fields.ts';
import { type Call, pathId } from '../core/request.ts';
import { undoable } from '../core/undoable.ts';
import { type PaymentAccess, paymentAccess, rightsOn } from './access.ts';
import { amount, method } from './fields.ts';
import {
  addPayment,
  type Category,
  requireBalance,
  requireCategory,
  sectionOf,
  sectionsOfCategories,
} from './ledger.ts';
import { linkTo, paymentPath } from './news.ts';
import { refuseEnteredAlready } from './paperReceipts.ts';
import { inYearOf } from './schoolYear.ts';
import {
  collectionOf,
  isHeldBy,
  paymentColumns,
  type StoredPayment,
  storedPayments,
} from './storedPayments.ts';

/** Cash that teachers receive. */
export const collectionRoutes: Routes = {
  'POST /payments/:id/collections': undoable(paymentReaders(inYearOf('notice', collect)), askIfArchived),
  'PUT /payments/collections/:id': paymentReaders(inYearOf('payment', correct)),
  'DELETE /payments/collections/:id': paymentReaders(inYearOf('payment', archive)),
};

/**
 * The learner must be charged, and be one from whom this account may receive money. Of who has left the school, the class
 * counts in which was paid.
 */
export function requireCollectable(
  call: Call,
  access: PaymentAccess,
  category: Category,
  learner: number,
  paidIn?: number | null,
): void {
  // A notice that concerns no section is missing from the map; the empty list then lets no learner
  // through.
  const sections = sectionsOfCategories(call).get(category.id) ?? [];
  if (!rightsOn(call, access, category, sections).can_collect) {
    throw forbidden('You may not receive payments for this contribution.');
  }
  // The section paid in counts only when the learner has none now: who moved from section 3 to 5
  // is judged by 5, even if paidIn is 3. New payments pass no paidIn, so a learner without a
  // section is refused.
  const section = sectionOf(call, learner) ?? paidIn;
  if (!section || !sections.includes(section) || !access.collectsIn.has(section)) {
    throw invalid({ student_id: ['Choose a learner of the sections in which you collect.'] });
  }
}

/**
 * Rights, parent and receipt number are settled before addPayment, which itself tests only the
 * balance and then inserts. The amount is in centavos once the fields are read: 10.10 becomes
 * 1010.
 */
function collect(call: Call): RecordedCash {
  const { db, body, now } = call;
  const category = requireCategory(call, pathId(call));
  const sent = readFields(body, {
    student_id: id,
    parent_id: optional(id),
    amount_paid: amount,
    payment_date: recentDate(now),
    receipt_number: optional(text(80)),
    payment_method: method,
    remarks: optional(text(1_000)),
  });
  requireCollectable(call, paymentAccess(call), category, sent.student_id);
  // What a family pays once needs a parent, and one linked to this very learner; for other notices
  // the parent may be left out.
  if (category.is_per_parent) {
    const link = 'SELECT 1 FROM family_links WHERE learner_id = ? AND parent_id = ?';
    if (!sent.parent_id || !db.get(link, [sent.student_id, sent.parent_id])) {
      throw invalid({ parent_id: [noFamilyText] });
    }
  }
  refuseEnteredAlready(call, { category, learner: sent.student_id }, sent.receipt_number, 'receipt_number');
  const payment = addPayment(call, {
    category,
    learner: sent.student_id,
    parent: sent.parent_id,
    amount: sent.amount_paid,
    date: sent.payment_date,
    method: sent.payment_method,
    reference: sent.receipt_number,
    remarks: sent.remarks,
  });
  // The receipt number is made inside addPayment, which returns just the id, so the row is read
  // again to have it.
  const stored = storedPayment(call, payment);
  nameLearner(call.event, [stored.learner_id]);
  call.event.details = `${stored.receipt}: ${moneyText(stored.amount)}`;
  tellFamily(call, stored, {
    title: 'Payment received',
    body: `${category.title}: ${moneyText(stored.amount)}`,
  });
  return {
    ...collectionOf(call, stored, { isFamily: false, knowsLearner: true, collects: true }),
    notice_title: category.title,
  };
}

/** Why it was archived, whoever presses again may not know: they had no answer to their first try. */
function askIfArchived({ db }: Call, { id: payment }: RecordedCash): false {
  // A payment that still stands gives no row, and the answer is false. An archived one is refused
  // with its amount and receipt, so that the sender can decide whether to record the cash anew.
  const archived = db.get<{ receipt: string; amount: number }>(
    'SELECT receipt, amount FROM payments WHERE id = ? AND archived_at IS NOT NULL',
    [payment],
  );
  if (!archived) return false;
  throw overtaken(
    `${moneyText(archived.amount)} was recorded at your first try as ${archived.receipt}, and archived since. Press again to record this one all the same.`,
  );
}

function storedPayment({ db }: Call, payment: number): StoredPayment {
  const [found] = storedPayments(db, paymentColumns, 'p.id = :payment', { payment });
  if (!found) throw notFound('This payment was not found.');
  return found;
}

/** Only cash that is still with the teacher, entered by hand, can be corrected or taken back. */
function requireOpenCash(call: Call): { payment: StoredPayment; category: Category } {
  // A notice that is archived, or belongs to another school or year, ends here as not found, so
  // its payments can be neither corrected nor archived.
  const payment = storedPayment(call, pathId(call));
  nameLearner(call.event, [payment.learner_id]);
  const category = requireCategory(call, payment.category_id);
  // Who holds the cash answers for it, also when the learner has changed the class since.
  if (!isHeldBy(call, payment)) {
    // The payment's own section goes along as the fallback, so cash of a learner who has no
    // section any more can still be reached by who collects there.
    requireCollectable(call, paymentAccess(call), category, payment.learner_id, payment.section_id);
  }
  // Only payments for the general association start as teacher_held. Others are official at once,
  // with no custody, and stop here, as does anything that came in through a claim.
  if (payment.custody !== 'teacher_held' || payment.claim_id) {
    throw new RequestError(422, 'Only cash that the teacher still holds can be changed.');
  }
  return { payment, category };
}

/**
 * The gate also lets through colleagues who may collect in the section; a correction is left to
 * the holder or to who manages the notice.
 */
function correct(call: Call): null {
  const { payment, category } = requireOpenCash(call);
  if (!isHeldBy(call, payment) && !managesNotice(call, category)) throw forbidden();
  // Named and scaled like the form, so that both can be compared: 1010 centavos stand here as 10.1
  // pesos.
  const stored = {
    amount_paid: payment.amount / 100,
    payment_date: payment.paid_on,
    receipt_number: payment.reference,
    payment_method: payment.method,
    remarks: payment.remarks,
  };
  const sent = readFields(upToDateBody(call, stored), {
    amount_paid: amount,
    payment_date: recentDate(call.now, payment.paid_on),
    receipt_number: optional(text(80)),
    payment_method: method,
    remarks: optional(text(1_000)),
  });
  // This payment's own amount is left out of what was received. With a notice of 500, this payment
  // at 300 and another of 100, up to 400 may be entered; counting it too would leave only 100.
  requireBalance(call.db, category, payment.learner_id, sent.amount_paid, payment.id);
  call.db.run(
    'UPDATE payments SET amount = ?, paid_on = ?, reference = ?, method = ?, remarks = ? WHERE id = ?',
    [sent.amount_paid, sent.payment_date, sent.receipt_number, sent.payment_method, sent.remarks, payment.id],
  );
  const amounts = `${moneyText(payment.amount)} corrected to ${moneyText(sent.amount_paid)}`;
  // The sent amount is in centavos and the stored one in pesos, so 1010 against 10.1 would pass
  // for a change. Putting the stored amount on both sides leaves only the other fields to differ.
  const others = changedNames(stored, { ...sent, amount_paid: stored.amount_paid });
  // A changed amount takes the whole summary; the names of other changed fields appear only when
  // the amount stayed the same.
  call.event.details = `${payment.receipt}: ${sent.amount_paid === payment.amount ? fieldWords(others) : amounts}`;
  tellHolder(call, payment, call.event.details);
  // A new date, method or remark alone sends the family nothing.
  if (sent.amount_paid !== payment.amount) {
    const body = `${category.title}, ${call.event.details}`;
    tellFamily(call, payment, { title: 'Your payment was changed', body, tone: 'warning' });
  }
  return null;
}

function managesNotice(call: Call, category: Category): boolean {
  const sections = sectionsOfCategories(call).get(category.id) ?? [];
  return rightsOn(call, paymentAccess(call), category, sections).can_manage;
}

/**
 * Stricter than a correction: holding the cash isn't enough, the account must manage the notice.
 * The row stays and only gets archived_at, which takes it out of the sums in the ledger, so the
 * balance is open again by that amount.
 */
function archive(call: Call): null {
  const { payment, category } = requireOpenCash(call);
  if (!managesNotice(call, category)) throw forbidden();
  requireSeen(call, { amount_paid: payment.amount / 100 });
  call.db.run('UPDATE payments SET archived_at = ? WHERE id = ?', [call.now.toISOString(), payment.id]);
  call.event.details = `${payment.receipt}: ${moneyText(payment.amount)}`;
  tellHolder(call, payment, `${call.event.details} archived`);
  const body = `${category.title}, ${call.event.details}. It no longer counts as received.`;
  tellFamily(call, payment, { title: 'Your payment was taken back', body, tone: 'warning' });
  return null;
}

/** What teachers have to hand over doesn't change behind their backs. */
function tellHolder(
  call: Call,
  { id: payment, category_id, learner, collected_by }: StoredPayment,
  change: string,
): void {
  // Holders who make the change themselves need no message about it.
  if (collected_by === call.viewer.account.id) return;
  const path = linkTo(call, paymentPath(category_id, payment));
  notify(
    call,
    { user: collected_by },
    // What is archived is in no list where the name could be found.
    { title: 'Cash that you hold was changed', body: `${learner} · ${change}`, path, tone: 'warning' },
  );
}

/** Whoever has given the money finds its receipt, and sees for whom it was and when it isn't what they gave. */
function tellFamily(
  call: Call,
  { id: payment, category_id, learner_id: learner }: StoredPayment,
  news: Omit<News, 'path'>,
): void {
  const child = call.db.get<{ name: string }>('SELECT spoken_name AS name FROM learners WHERE id = ?', [
    learner,
  ]);
  // The name comes first because parents may have several children; this body replaces the one in
  // news, since it is spread before it.
  const body = `${child?.name} · ${news.body}`;
  const path = linkTo(call, paymentPath(category_id, payment));
  notify(call, { learner, parentsOf: learner }, { ...news, body, path });
}
