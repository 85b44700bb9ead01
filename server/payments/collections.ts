import type { PaymentCollection, Remittance } from '../../src/payments/records.ts';
import type { Routes } from '../core/api.ts';
import { forbidden, invalid, notFound, RequestError } from '../core/errors.ts';
import { date, id, ids, optional, readFields, text } from '../core/fields.ts';
import { type Call, pathId } from '../core/request.ts';
import { idList } from '../directory/reach.ts';
import { isTreasurer, paymentAccess } from './access.ts';
import { amount, decision, method, requirePast } from './fields.ts';
import {
  addPayment,
  type Category,
  newReceiptNumber,
  receiptUrl,
  requireBalance,
  requireCategory,
  sectionOf,
  sectionsOfCategories,
} from './ledger.ts';
import { candidatesOf, rightsOn } from './workspace.ts';

/** Cash from the learner's hand to the treasurer's. */
export const collectionRoutes: Routes = {
  'POST /payments/:id/collections': collect,
  'PUT /payments/collections/:id': correct,
  'DELETE /payments/collections/:id': archive,
  'PUT /payments/collectors': designate,
  'GET /payments/remittances': remittances,
  'POST /payments/remittances': remit,
  'POST /payments/remittances/:id/review': reviewRemittance,
};

/** The learner must be charged, and be one from whom this account may receive money. */
export function requireCollectable(call: Call, category: Category, learner: number): void {
  const access = paymentAccess(call);
  const sections = sectionsOfCategories(call).get(category.id) ?? [];
  if (!rightsOn(call, access, category, sections).can_collect) {
    throw forbidden('You may not receive payments for this contribution.');
  }
  const section = sectionOf(call, learner);
  if (!section || !sections.includes(section) || !access.collectsIn.has(section)) {
    throw invalid({ student_id: ['Choose a learner of the sections in which you collect.'] });
  }
}

function collect(call: Call): PaymentCollection {
  const { db, body, now } = call;
  const category = requireCategory(call, pathId(call));
  const sent = readFields(body, {
    student_id: id,
    parent_id: optional(id),
    amount_paid: amount,
    payment_date: date,
    receipt_number: optional(text(80)),
    payment_method: method,
    remarks: optional(text(1_000)),
  });
  requirePast('payment_date', sent.payment_date, now);
  requireCollectable(call, category, sent.student_id);
  if (category.is_per_parent) {
    const link = 'SELECT 1 FROM family_links WHERE learner_id = ? AND parent_id = ?';
    if (!sent.parent_id || !db.get(link, [sent.student_id, sent.parent_id])) {
      throw invalid({
        parent_id: ['A family contribution requires a linked parent or guardian for the selected learner.'],
      });
    }
  }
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
  return collectionOf(call, payment);
}

type Stored = {
  id: number;
  category_id: number;
  learner_id: number;
  amount: number;
  paid_on: string;
  status: 'official_paid' | 'pending_remittance';
  custody: 'teacher_held' | 'remittance_pending' | null;
  receipt: string | null;
  reference: string | null;
  method: string;
  remarks: string | null;
  collected_by: number | null;
  claim_id: number | null;
  archived_at: string | null;
};

function collectionOf(call: Call, payment: number): PaymentCollection {
  const found = call.db.get<Stored & { collector: string; student_name: string }>(
    `SELECT p.*, u.firstname || ' ' || u.lastname AS collector, l.lastname || ', ' || l.firstname AS student_name
     FROM payments p JOIN users u ON u.id = p.collected_by JOIN learners l ON l.id = p.learner_id WHERE p.id = ?`,
    [payment],
  );
  if (!found) throw notFound();
  return {
    id: found.id,
    student_id: found.learner_id,
    amount: found.amount / 100,
    payment_status: found.status,
    custody_status: found.custody,
    receipt: found.receipt,
    receipt_number: found.reference,
    date: found.paid_on,
    method: found.method as PaymentCollection['method'],
    remarks: found.remarks,
    collector: found.collector,
    student_name: found.student_name,
    qr_url: receiptUrl(call, found.receipt),
  };
}

/** Only cash that is still with the teacher, entered by hand, can be corrected or taken back. */
function requireOpenCash(call: Call): { payment: Stored; category: Category } {
  const payment = call.db.get<Stored>('SELECT * FROM payments WHERE id = ? AND archived_at IS NULL', [
    pathId(call),
  ]);
  if (!payment) throw notFound('This payment was not found.');
  const category = requireCategory(call, payment.category_id);
  requireCollectable(call, category, payment.learner_id);
  if (payment.custody !== 'teacher_held' || payment.claim_id) {
    throw new RequestError(422, 'Only cash that the teacher still holds can be changed.');
  }
  return { payment, category };
}

function correct(call: Call): null {
  const { payment, category } = requireOpenCash(call);
  const isCollector = payment.collected_by === call.viewer.account.id;
  if (!isCollector && !managesNotice(call, category)) throw forbidden();
  const sent = readFields(call.body, {
    amount_paid: amount,
    payment_date: date,
    receipt_number: optional(text(80)),
    payment_method: method,
    remarks: optional(text(1_000)),
  });
  requirePast('payment_date', sent.payment_date, call.now);
  requireBalance(call.db, category, payment.learner_id, sent.amount_paid, payment.id);
  call.db.run(
    'UPDATE payments SET amount = ?, paid_on = ?, reference = ?, method = ?, remarks = ? WHERE id = ?',
    [sent.amount_paid, sent.payment_date, sent.receipt_number, sent.payment_method, sent.remarks, payment.id],
  );
  return null;
}

function managesNotice(call: Call, category: Category): boolean {
  const sections = sectionsOfCategories(call).get(category.id) ?? [];
  return rightsOn(call, paymentAccess(call), category, sections).can_manage;
}

function archive(call: Call): null {
  const { payment, category } = requireOpenCash(call);
  if (!managesNotice(call, category)) throw forbidden();
  call.db.run('UPDATE payments SET archived_at = ? WHERE id = ?', [call.now.toISOString(), payment.id]);
  return null;
}

function designate(call: Call): null {
  const { db, viewer } = call;
  if (!paymentAccess(call).isOffice || !viewer.capabilities.has('governance.manage')) throw forbidden();
  const { user_ids } = readFields(call.body, { user_ids: ids });
  const teachers = new Set(candidatesOf(call).map((candidate) => candidate.id));
  if (user_ids.some((user) => !teachers.has(user))) {
    throw invalid({ user_ids: ['Choose teachers of this school.'] });
  }
  db.run('DELETE FROM payment_collectors WHERE school_id = ? AND school_year_id = ?', [
    viewer.school_id,
    viewer.school_year_id,
  ]);
  for (const user of new Set(user_ids)) {
    db.run('INSERT INTO payment_collectors VALUES (?, ?, ?)', [
      viewer.school_id,
      viewer.school_year_id,
      user,
    ]);
  }
  return null;
}

// Remittances

type StoredRemittance = {
  id: number;
  remittance_number: string;
  date: string;
  method: string;
  status: string;
  remitted_by: number;
  teacher: string;
  treasurer: string | null;
};

/** A teacher sees the own, the treasurer and the office all of them. */
function remittances(call: Call): Remittance[] {
  const { db, viewer } = call;
  const access = paymentAccess(call);
  const seesAll = access.isOffice || access.isTreasurer;
  return db
    .all<StoredRemittance>(
      `SELECT r.*, u.firstname || ' ' || u.lastname AS teacher,
         (SELECT t.firstname || ' ' || t.lastname FROM users t WHERE t.id = r.reviewed_by) AS treasurer
       FROM payment_remittances r JOIN users u ON u.id = r.remitted_by
       WHERE r.school_id = ? AND r.school_year_id = ? AND (? OR r.remitted_by = ?)
       ORDER BY r.status = 'pending' DESC, r.date DESC, r.id DESC`,
      [viewer.school_id, viewer.school_year_id, seesAll, viewer.account.id],
    )
    .map((stored) => remittanceOf(call, stored, access.isTreasurer));
}

function remittanceOf({ db }: Call, stored: StoredRemittance, mayReview: boolean): Remittance {
  const lines = db.all<{
    collection_id: number;
    student_name: string;
    payment_title: string;
    amount: number;
  }>(
    `SELECT p.id AS collection_id, l.lastname || ', ' || l.firstname AS student_name, c.title AS payment_title,
       r.amount FROM payment_remittance_lines r JOIN payments p ON p.id = r.payment_id
     JOIN learners l ON l.id = p.learner_id JOIN payment_categories c ON c.id = p.category_id
     WHERE r.remittance_id = ? ORDER BY l.lastname, l.firstname, p.id`,
    [stored.id],
  );
  return {
    id: stored.id,
    remittance_number: stored.remittance_number,
    date: stored.date,
    method: stored.method as Remittance['method'],
    status: stored.status,
    remitted_by: { name: stored.teacher },
    treasurer: stored.treasurer ? { name: stored.treasurer } : null,
    lines: lines.map((line) => ({ ...line, amount: line.amount / 100 })),
    total_amount: lines.reduce((sum, line) => sum + line.amount, 0) / 100,
    can_review: mayReview && stored.status === 'pending',
  };
}

function requireRemittance(call: Call, remittance: number): StoredRemittance {
  const found = call.db.get<StoredRemittance>(
    `SELECT r.*, u.firstname || ' ' || u.lastname AS teacher, NULL AS treasurer
     FROM payment_remittances r JOIN users u ON u.id = r.remitted_by WHERE r.id = ? AND r.school_id = ?`,
    [remittance, call.viewer.school_id],
  );
  if (!found) throw notFound('This remittance was not found.');
  return found;
}

function remit(call: Call): Remittance {
  const { db, viewer, now } = call;
  paymentAccess(call);
  const sent = readFields(call.body, {
    collection_ids: ids,
    remittance_date: date,
    remittance_method: method,
    remarks: optional(text(1_000)),
  });
  requirePast('remittance_date', sent.remittance_date, now);
  const chosen = [...new Set(sent.collection_ids)];
  const held = db.all<{ id: number; amount: number }>(
    `SELECT p.id, p.amount FROM payments p JOIN payment_categories c ON c.id = p.category_id
     WHERE p.id IN (SELECT value FROM json_each(?)) AND p.archived_at IS NULL AND p.custody = 'teacher_held'
       AND p.collected_by = ? AND c.school_id = ? AND c.school_year_id = ?`,
    [idList(chosen), viewer.account.id, viewer.school_id, viewer.school_year_id],
  );
  if (chosen.length === 0 || held.length < chosen.length) {
    throw invalid({
      collection_ids: ['Choose cash that you hold. Some of it may have been remitted meanwhile.'],
    });
  }
  const remittance = db.run(
    `INSERT INTO payment_remittances (school_id, school_year_id, remittance_number, date, method, remarks, remitted_by)
     VALUES (?, ?, ?, ?, ?, ?, ?)`,
    [
      viewer.school_id,
      viewer.school_year_id,
      newReceiptNumber('REM', sent.remittance_date),
      sent.remittance_date,
      sent.remittance_method,
      sent.remarks,
      viewer.account.id,
    ],
  ).id;
  for (const payment of held) {
    db.run('INSERT INTO payment_remittance_lines VALUES (?, ?, ?)', [remittance, payment.id, payment.amount]);
    db.run("UPDATE payments SET custody = 'remittance_pending' WHERE id = ?", [payment.id]);
  }
  return remittanceOf(call, requireRemittance(call, remittance), false);
}

/** Only with the treasurer's word does the money count as paid; what is returned is with the teacher again. */
function reviewRemittance(call: Call): Remittance {
  const { db, viewer, now } = call;
  if (!isTreasurer(call)) throw forbidden('Only the GPTA treasurer reviews remittances.');
  const stored = requireRemittance(call, pathId(call));
  if (stored.status !== 'pending') throw new RequestError(422, 'This remittance has already been reviewed.');
  const isApproved = readFields(call.body, { decision }).decision === 'approve';
  db.run('UPDATE payment_remittances SET status = ?, reviewed_by = ?, reviewed_at = ? WHERE id = ?', [
    isApproved ? 'approved' : 'returned',
    viewer.account.id,
    now.toISOString(),
    stored.id,
  ]);
  db.run(
    `UPDATE payments SET status = ?, custody = ?
     WHERE id IN (SELECT payment_id FROM payment_remittance_lines WHERE remittance_id = ?)`,
    [isApproved ? 'official_paid' : 'pending_remittance', isApproved ? null : 'teacher_held', stored.id],
  );
  return remittanceOf(call, requireRemittance(call, stored.id), false);
}
