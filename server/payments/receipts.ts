/*
 * Ties paper receipts to payments that already count as paid, hands out their photos, and answers
 * public lookups by receipt number. Attaching stores one receipt row and links it to payments by
 * lines with amounts; those lines then decide how much of a payment is still open, who may see the
 * photo and what sum the public lookup shows. Receipts to be replaced lose their lines before the
 * new ones are checked and written. The lookup tries single payments, then claims, then attached
 * receipts, and the first match answers. Stored sums are centavos, which the public answers divide
 * by 100.
 */
import { moneyText } from '../../src/payments/money.ts';
import type { PublicReceipt } from '../../src/payments/records.ts';
import type { PublicRoutes, Reply, Routes } from '../core/api.ts';
import { nameLearner } from '../core/audit.ts';
import { megabyte } from '../core/body.ts';
import { paymentReaders } from '../core/callers.ts';
import type { Database } from '../core/database.ts';
import { forbidden, invalid, notFound } from '../core/errors.ts';
import { flag, id, listOf, optional, readFields, recentDate, text } from '../core/fields.ts';
import { fileReply, keepFile } from '../core/files.ts';
import { type Call, type PublicCall, pathId } from '../core/request.ts';
import { newSerialNumber } from '../core/serialNumber.ts';
import { paymentAccess } from './access.ts';
import { amount, formLines, receiptPhoto } from './fields.ts';
import { requireCategory } from './ledger.ts';
import { inYearOf } from './schoolYear.ts';

/** Official paper receipts for payments that are on record already. */
export const receiptRoutes: Routes = {
  'POST /payments/receipt-evidence': paymentReaders({
    most: 6 * megabyte,
    answer: inYearOf('payment', attach, ({ body }) => body['lines[0][collection_id]']),
  }),
  'GET /payments/receipt-evidence/:id/file': paymentReaders(inYearOf('evidence', image)),
};

/** What anyone may know who holds a receipt. */
export const publicReceiptRoutes: PublicRoutes = { 'GET /payments/receipts/:receipt': publicReceipt };

/**
 * `section_id` is the class in whose books the payment stands, `present` the learner's class in
 * the viewer's school year. `open` is what no receipt covers yet, in centavos: 50000 paid with
 * 20000 receipted leaves 30000.
 */
type Payment = {
  category_id: number;
  learner_id: number;
  section_id: number;
  present: number;
  open: number;
};

function attach(call: Call) {
  const { db, viewer, body, now } = call;
  const access = paymentAccess(call);
  if (access.isFamily) throw forbidden();
  // The form sends flat keys such as `lines[0][collection_id]`, so `formLines` has to gather them
  // into a list before the fields can be read.
  const sent = readFields(
    { ...body, lines: formLines(body) },
    {
      lines: listOf({ collection_id: id, amount, replaces: optional(flag, false) }, 50),
      total_amount: amount,
      external_receipt_number: text(80),
      receipt_date: recentDate(now),
      remarks: optional(text(1_000)),
      receipt_image: receiptPhoto,
    },
  );
  // Both sides are centavos, so they must match exactly: lines of 15000 and 5000 need a total of
  // 20000.
  if (sent.lines.reduce((sum, line) => sum + line.amount, 0) !== sent.total_amount) {
    throw invalid({ total_amount: ['The lines do not add up to the total of the receipt.'] });
  }
  const system_receipt_number = newSerialNumber('ORC', sent.receipt_date);
  const evidence = db.run(
    `INSERT INTO payment_evidence (system_receipt_number, external_receipt_number, receipt_date, remarks, total,
       file_id, attached_by, attached_at) VALUES (?, ?, ?, ?, ?, ?, ?, ?)`,
    [
      system_receipt_number,
      sent.external_receipt_number,
      sent.receipt_date,
      sent.remarks,
      sent.total_amount,
      keepFile(db, sent.receipt_image, now),
      viewer.account.id,
      now.toISOString(),
    ],
  ).id;
  // This has to come before the loop below. A payment of 50000 that is fully receipted has 0 open,
  // and only once its old lines are gone is 50000 open again. Run later, it would also delete the
  // lines just written. If a payment is named twice, the second pass finds nothing and adds no
  // number.
  const replaced = sent.lines.flatMap((line) => (line.replaces ? takeOffOwn(call, line.collection_id) : []));
  const told = `${system_receipt_number} (${sent.external_receipt_number}): ${moneyText(sent.total_amount)}`;
  // One former receipt may have covered several of these payments, so the set names it once.
  call.event.details = [told, ...new Set(replaced)].join(', in place of ');
  const learners = new Set<number>();
  for (const line of sent.lines) {
    // Read afresh for each line, because earlier lines of this same receipt already count against
    // `open`. With 50000 open, two lines of 30000 for one payment fail at the second, which finds
    // only 20000.
    const payment = db.get<Payment>(
      `SELECT p.category_id, p.learner_id, p.section_id, n.section_id AS present, p.amount - (SELECT COALESCE(SUM(v.amount), 0) FROM payment_evidence_lines v
         WHERE v.payment_id = p.id) AS open
       FROM payments p JOIN class_places n ON n.learner_id = p.learner_id AND n.school_year_id = ?
       WHERE p.id = ? AND p.archived_at IS NULL AND p.status = 'official_paid'`,
      [viewer.school_year_id, line.collection_id],
    );
    // No row also means that the payment is archived, or that the learner has no class in the
    // viewer's school year.
    if (!payment) throw invalid({ lines: ['Choose payments that are officially paid.'] });
    requireCategory(call, payment.category_id);
    // One of the two classes is enough, so after a learner has moved, the collector of the old
    // class and that of the new one can both attach a receipt.
    if (![payment.section_id, payment.present].some((section) => access.collectsIn.has(section))) {
      throw invalid({ lines: ['Choose payments of the sections in which you collect.'] });
    }
    if (line.amount > payment.open) {
      throw invalid({ lines: ['A receipt can’t cover more than was paid and is not yet receipted.'] });
    }
    // A payment named twice on one receipt would break the primary key of receipt and payment, so
    // its amounts are added into one line.
    db.run(
      'INSERT INTO payment_evidence_lines VALUES (?, ?, ?) ON CONFLICT DO UPDATE SET amount = amount + excluded.amount',
      [evidence, line.collection_id, line.amount],
    );
    learners.add(payment.learner_id);
  }
  nameLearner(call.event, [...learners]);
  return { system_receipt_number, external_receipt_number: sent.external_receipt_number };
}

/** A receipt was attached to the wrong payment, or with a wrong number. Answers the numbers of those taken off. */
function takeOffOwn({ db, viewer }: Call, payment: number): string[] {
  // The numbers are read before the delete, since they are found through the very lines that go.
  const former = db.all<{ number: string; attached_by: number }>(
    `SELECT e.system_receipt_number || ' (' || e.external_receipt_number || ')' AS number, e.attached_by
     FROM payment_evidence_lines v JOIN payment_evidence e ON e.id = v.evidence_id WHERE v.payment_id = ?`,
    [payment],
  );
  // One receipt by somebody else is enough to refuse the whole replacement. A payment without any
  // receipt passes and yields an empty list.
  if (former.some(({ attached_by }) => attached_by !== viewer.account.id)) {
    throw invalid({ lines: ['Only the person who attached a receipt can replace it.'] });
  }
  // Only the lines of this payment go. The receipt itself stays, with the lines it has for other
  // payments.
  db.run('DELETE FROM payment_evidence_lines WHERE payment_id = ?', [payment]);
  return former.map(({ number }) => number);
}

function image(call: Call): Reply {
  const { db } = call;
  const { isFamily, sections } = paymentAccess(call);
  // The reader must have the class of the payment or a class of its learner; with no sections at
  // all nothing matches. A receipt for several payments can match more than once, always with the
  // same file, hence the limit.
  const found = db.get<{ file_id: number }>(
    `SELECT e.file_id FROM payment_evidence e
     JOIN payment_evidence_lines v ON v.evidence_id = e.id JOIN payments p ON p.id = v.payment_id
     JOIN class_places n ON n.learner_id = p.learner_id
     JOIN json_each(?) s ON s.value IN (p.section_id, n.section_id) WHERE e.id = ? LIMIT 1`,
    [JSON.stringify(sections.map((section) => section.id)), pathId(call)],
  );
  if (!found || isFamily) throw notFound('This receipt was not found.');
  return fileReply(db, found.file_id);
}

/**
 * What the three lookups below have in common. `amount` is in centavos here, and `received_by` is
 * null where no single receiver can be named.
 */
type Found = {
  title: string;
  amount: number;
  date: string;
  method: string | null;
  received_by: string | null;
};

/** In SQL: who received the payment `p`. Whoever has approved a family’s own receipt `q` may never have had the money in hand. */
const receiver = 'iif(q.submitted_by <> p.collected_by, NULL, p.collected_by)';

/** In SQL: who received all payments that a paper receipt covers. */
const receiverOf = (evidence: string) => `SELECT MAX(who) FROM (
    SELECT ${receiver} AS who FROM payment_evidence_lines v
    JOIN payments p ON p.id = v.payment_id LEFT JOIN payment_claims q ON q.id = p.claim_id
    WHERE v.evidence_id = ${evidence})
  HAVING MIN(who) = MAX(who) AND COUNT(who) = COUNT(*)`;

/** No learner is named, and no photo shown: a receipt may pass through many hands. */
function publicReceipt({ db, params }: PublicCall): PublicReceipt {
  // Numbers are compared in capitals and without outer spaces, so one typed in small letters is
  // found too.
  const number = (params.receipt ?? '').trim().toUpperCase();
  // Without a claim `q.submitted_by` is NULL, the comparison in `receiver` isn't true, and the
  // collector is named.
  const payment = db.get<Found & { status: string; custody: string | null }>(
    `SELECT c.title, p.amount, p.paid_on AS date, p.method, p.status, p.custody,
       u.spoken_name AS received_by
     FROM payments p JOIN payment_categories c ON c.id = p.category_id
     LEFT JOIN payment_claims q ON q.id = p.claim_id LEFT JOIN users u ON u.id = ${receiver}
     WHERE p.receipt = ? AND p.archived_at IS NULL`,
    [number],
  );
  if (payment) {
    const { amount: paid, status, custody, ...rest } = payment;
    return {
      ...rest,
      amount: paid / 100,
      receipt_number: number,
      payment_status: status,
      custody_status: custody,
    };
  }
  // A name appears only where the reviewer also submitted the claim and it wasn't rejected.
  const claim = db.get<Found & { id: number; external_receipt_number: string; status: string; held: number }>(
    `SELECT q.id, 'Contribution receipt' AS title, q.total AS amount, q.payment_date AS date,
       q.payment_method AS method, q.external_receipt_number, q.status,
       EXISTS (SELECT 1 FROM payments p WHERE p.claim_id = q.id AND p.custody = 'teacher_held') AS held,
       (SELECT u.spoken_name FROM users u
        WHERE u.id = q.reviewed_by AND u.id = q.submitted_by AND q.status <> 'rejected') AS received_by
     FROM payment_claims q WHERE q.system_receipt_number = ?`,
    [number],
  );
  if (claim) {
    const { id: claimId, held, ...found } = claim;
    // One payment still with the teacher makes the whole claim count as held there. The answer
    // carries this only while the claim is pending remittance.
    const custody_status = held ? 'teacher_held' : 'remittance_pending';
    return {
      ...found,
      amount: found.amount / 100,
      system_receipt_number: number,
      ...(found.status === 'pending_remittance' && { payment_status: found.status, custody_status }),
      lines: linesOf(
        db,
        `SELECT c.title, SUM(n.amount) AS amount FROM payment_claim_lines n
         JOIN payment_categories c ON c.id = n.category_id WHERE n.claim_id = ? GROUP BY c.id ORDER BY MIN(n.place)`,
        claimId,
      ),
    };
  }
  // The sum comes from the lines that are left, not from the stored total: if 20000 of a receipt
  // over 50000 was replaced, it shows 300 pesos. A receiver is named only if all its payments
  // agree: 7 and 7 give user 7, but 7 and 9, or 7 and NULL, give nobody.
  const evidence = db.get<Found & { id: number; external_receipt_number: string }>(
    `SELECT e.id, 'Official receipt' AS title, SUM(v.amount) AS amount, e.receipt_date AS date, NULL AS method,
       e.external_receipt_number,
       (SELECT spoken_name FROM users WHERE id = (${receiverOf('e.id')})) AS received_by
     FROM payment_evidence e
     -- One that was replaced everywhere proves nothing any more.
     JOIN payment_evidence_lines v ON v.evidence_id = e.id WHERE e.system_receipt_number = ? GROUP BY e.id`,
    [number],
  );
  if (!evidence) throw notFound('No payment with this receipt number is on record.');
  const { id: evidenceId, ...found } = evidence;
  return {
    ...found,
    amount: found.amount / 100,
    system_receipt_number: number,
    payment_status: 'official_paid',
    lines: linesOf(
      db,
      `SELECT c.title, SUM(v.amount) AS amount FROM payment_evidence_lines v JOIN payments p ON p.id = v.payment_id
       JOIN payment_categories c ON c.id = p.category_id WHERE v.evidence_id = ? GROUP BY c.id ORDER BY c.id`,
      evidenceId,
    ),
  };
}

/**
 * `select` must take the id as its only parameter and give centavos: 12550 becomes 125.5.
 */
const linesOf = (db: Database, select: string, id: number) =>
  db
    .all<{ title: string; amount: number }>(select, [id])
    .map((line) => ({ ...line, amount: line.amount / 100 }));
