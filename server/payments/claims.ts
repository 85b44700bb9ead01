/*
 * Takes in receipts for payments made elsewhere, lists them, and carries them from pending to
 * accepted or rejected. A family's receipt waits for a reviewer, while one that staff enter is
 * accepted in the same call. Acceptance turns the stored lines into payments, and a later
 * rejection has to take those back. knownClaims works out what the viewer may see and do, and the
 * routes for a single claim reach it through requireClaim. After a write, stored reads the claim
 * again for the reply and the audit log. Amounts are kept in hundredths and divided by 100 in
 * claimOf.
 */
import { moneyText, pesoText } from '../../src/payments/money.ts';
import type { ReceiptClaim } from '../../src/payments/records.ts';
import { notify } from '../app/notify.ts';
import type { Reply, Routes } from '../core/api.ts';
import { nameLearner } from '../core/audit.ts';
import { megabyte } from '../core/body.ts';
import { paymentReaders } from '../core/callers.ts';
import { forbidden, invalid, notFound, overtaken, RequestError } from '../core/errors.ts';
import { listOf, optional, readFields, recentDate, text } from '../core/fields.ts';
import { type CheckedFile, fileReply, keepFile } from '../core/files.ts';
import { groupedBy } from '../core/lists.ts';
import { manyRows } from '../core/manyRows.ts';
import { type Call, pathId } from '../core/request.ts';
import { newSerialNumber } from '../core/serialNumber.ts';
import { isNow, undoable } from '../core/undoable.ts';
import { versionOfStored } from '../core/version.ts';
import { idList } from '../directory/reach.ts';
import { type PaymentAccess, paymentAccess, receivesIn } from './access.ts';
import { checkLines, claimLine, paidMeanwhile, storeLines, sumOf } from './claimLines.ts';
import { reversibleClaims, takeBackCash } from './claimReversal.ts';
import { amount, decision, formLines, method, receiptPhoto } from './fields.ts';
import { addPayment, receiptUrl, requireCategory } from './ledger.ts';
import { claimPath, linkTo, settlePaymentNews, tellNextReceiver, tellReviewers } from './news.ts';
import { analysisOf, paperReceipts, refuseEnteredAlready } from './paperReceipts.ts';
import { inYearOf } from './schoolYear.ts';

/** Payments that were made elsewhere and come in with their paper receipt. */
export const claimRoutes: Routes = {
  'GET /payments/submissions': paymentReaders(listClaims),
  'POST /payments/submissions': undoable(
    paymentReaders({
      most: 6 * megabyte,
      answer: inYearOf('notice', submit, ({ body }) => body['lines[0][payment_category_id]']),
    }),
    askIfTakenBack,
  ),
  'POST /payments/submissions/:id/review': undoable<ReceiptClaim>(
    paymentReaders(inYearOf('claim', review)),
    (call, told) => told.status !== 'rejected' && isRejected(call, told),
  ),
  'PUT /payments/submissions/:id/distribution': paymentReaders(inYearOf('claim', distribute)),
  'GET /payments/submissions/:id/evidence': paymentReaders(inYearOf('claim', evidence)),
};

/**
 * Looks at the row as it is now, while the reply it is compared with was given earlier. The two
 * differ once someone rejects the receipt in between.
 */
const isRejected = isNow('payment_claims', "status = 'rejected'");

export type StoredClaim = {
  id: number;
  system_receipt_number: string;
  external_receipt_number: string;
  payment_date: string;
  payment_method: string;
  remarks: string | null;
  total: number;
  /**
   * Acceptance leads from pending to verified if all payments are official_paid at once, and
   * otherwise to pending_remittance. A claim can be rejected from pending or pending_remittance,
   * but not from verified.
   */
  status: 'pending' | 'verified' | 'pending_remittance' | 'rejected';
  file_id: number | null;
  submitted_by: number;
  /**
   * Equals submitted_by when staff entered the receipt, since submit then accepts it at once.
   * reversibleClaims and takeBackCash tell receipts of families from those of staff by this.
   */
  reviewed_by: number | null;
  reviewed_at: string | null;
  reviewer: string | null;
};
type StoredLine = {
  claim_id: number;
  category_id: number;
  learner_id: number;
  amount: number;
  title: string;
  is_per_parent: number;
  name: string;
  lrn: string;
  /**
   * Null when the learner has no class place in the viewer's school year. Such a receipt can't be
   * approved.
   */
  section_id: number | null;
  section_name: string | null;
};

/**
 * The LEFT JOIN keeps claims that nobody has reviewed; an inner join would drop the pending ones.
 */
const selectClaims = `SELECT q.*, u.spoken_name AS reviewer
  FROM payment_claims q LEFT JOIN users u ON u.id = q.reviewed_by`;

/**
 * Reads the lines of all given claims together, so that a long list needs no query per claim. A
 * claim without lines has no entry in the map, which is why callers fall back to an empty list.
 */
function linesOfClaims({ db, viewer }: Call, claims: number[]): Map<number, StoredLine[]> {
  // The LEFT JOINs keep the line of a learner who is on no class list. Without it, the lines would
  // fall short of the claim's total and inNoClass would find nothing.
  const lines = manyRows<StoredLine>(
    db,
    [
      ...(['claim_id', 'category_id', 'learner_id', 'amount', 'title', 'is_per_parent'] as const),
      ...(['name', 'lrn', 'section_id', 'section_name'] as const),
    ],
    `SELECT n.claim_id, n.category_id, n.learner_id, n.amount, c.title, c.is_per_parent,
       l.list_name AS name, l.lrn, s.id AS section_id, s.section_name
     FROM payment_claim_lines n JOIN payment_categories c ON c.id = n.category_id
     JOIN learners l ON l.id = n.learner_id
     LEFT JOIN class_places e ON e.learner_id = l.id AND e.school_year_id = :year
     LEFT JOIN sections s ON s.id = e.section_id
     WHERE n.claim_id IN (SELECT value FROM json_each(:claims)) ORDER BY n.claim_id, n.place`,
    { year: viewer.school_year_id, claims: idList(claims) },
  );
  return groupedBy(lines, ({ claim_id }) => claim_id);
}

const linesOf = (call: Call, claim: number) => linesOfClaims(call, [claim]).get(claim) ?? [];

/**
 * Takes the sections of all lines at once, with null for a learner in no class: the right is to
 * the receipt as a whole, not to single lines.
 */
const mayReviewAll = (access: PaymentAccess, lines: StoredLine[]) =>
  receivesIn(
    access,
    lines.map(({ section_id }) => section_id),
  );

type KnownClaim = { claim: StoredClaim; lines: StoredLine[]; mayReview: boolean; mayTakeBack: boolean };

/** One's own claims, for who collects those of the own sections, and what one has accepted or rejected oneself. */
function knownClaims(call: Call, claims: StoredClaim[]): KnownClaim[] {
  const access = paymentAccess(call);
  const own = call.viewer.account.id;
  const linesOfAll = linesOfClaims(
    call,
    claims.map(({ id }) => id),
  );
  // The right to review follows the class in which the learners are now, so it can change although
  // the claim stays the same.
  const receipts = claims.map((claim) => {
    const lines = linesOfAll.get(claim.id) ?? [];
    return { claim, lines, mayReview: mayReviewAll(access, lines) };
  });
  // Asked once for the whole list, because reversibleClaims reads the payments of all accepted
  // claims together.
  const reversible = reversibleClaims(call, access, receipts);
  return receipts
    .map((receipt) => ({ ...receipt, mayTakeBack: reversible.has(receipt.claim.id) }))
    .filter(({ claim: { status, submitted_by, reviewed_by }, mayReview, mayTakeBack }) => {
      // Once a receipt is rejected, nothing else may tie it to who did so, such as when the
      // learner has changed class. Without this, pressing reject again would end in a 404 instead
      // of the same reply.
      const hasRejected = !access.isFamily && status === 'rejected' && reviewed_by === own;
      return mayReview || mayTakeBack || hasRejected || submitted_by === own;
    });
}

function listClaims(call: Call): ReceiptClaim[] {
  const { db, viewer } = call;
  // Families get only their own claims from the query. Staff get those of the whole school year,
  // which knownClaims then narrows down.
  const claims = db.all<StoredClaim>(
    `${selectClaims} WHERE q.school_id = ? AND q.school_year_id = ? AND (? OR q.submitted_by = ?)
     ORDER BY q.payment_date DESC, q.id DESC`,
    [viewer.school_id, viewer.school_year_id, viewer.viewerMode === 'staff', viewer.account.id],
  );
  // Loaded once and shared by the analysis of each claim. Who has only sent the receipt in gets
  // null instead of an analysis.
  const receipts = paperReceipts(call);
  return knownClaims(call, claims).map((known) => ({
    ...claimOf(call, known),
    receipt_analysis:
      known.mayReview || known.mayTakeBack ? analysisOf(call, known.claim, known.lines, receipts) : null,
  }));
}

/**
 * The caller works out both rights. The version covers status and lines, so that a page can send
 * back which state it has shown.
 */
function claimOf(call: Call, { claim, lines, mayReview, mayTakeBack }: KnownClaim): ReceiptClaim {
  return {
    id: claim.id,
    system_receipt_number: claim.system_receipt_number,
    external_receipt_number: claim.external_receipt_number,
    payment_date: claim.payment_date,
    remarks: claim.remarks,
    total_amount: claim.total / 100,
    status: claim.status,
    reviewed_by: claim.reviewer,
    reviewed_at: claim.reviewed_at,
    lines: lines.map((line) => ({
      payment_category_id: line.category_id,
      student_id: line.learner_id,
      learner_name: line.name,
      lrn: line.lrn,
      section_name: line.section_name,
      title: line.title,
      amount: line.amount / 100,
      is_per_parent: Boolean(line.is_per_parent),
    })),
    receipt_analysis: null,
    paper_transcription: null,
    has_evidence: claim.file_id !== null,
    qr_url: receiptUrl(call, claim.system_receipt_number),
    // Nobody approves what they have claimed themselves.
    can_review: mayReview && claim.status === 'pending' && claim.submitted_by !== call.viewer.account.id,
    can_take_back: mayTakeBack,
    version: versionOf(claim, lines),
  };
}

/** Of what its reviewer has seen, also whether a colleague had decided by then. */
const versionOf = ({ status }: StoredClaim, lines: StoredLine[]) =>
  versionOfStored([
    status,
    lines.map(({ category_id, learner_id, amount: part }) => [category_id, learner_id, part]),
  ]);

/**
 * A claim that the viewer may not see is dropped by knownClaims, and so gives the same 404 as one
 * that doesn't exist.
 */
function requireClaim(call: Call): KnownClaim {
  const { viewer } = call;
  const claims = call.db.all<StoredClaim>(
    `${selectClaims} WHERE q.id = ? AND q.school_id = ? AND q.school_year_id = ?`,
    [pathId(call), viewer.school_id, viewer.school_year_id],
  );
  const [known] = knownClaims(call, claims);
  if (!known) throw notFound('This receipt was not found.');
  return known;
}

function submit(call: Call): ReceiptClaim {
  const { db, viewer, body, now } = call;
  const { isFamily } = paymentAccess(call);
  // The form is flat, with names such as lines[0][amount], and formLines makes a list of them
  // first. Only a family has to add a photo.
  const sent = readFields(
    { ...body, lines: formLines(body) },
    {
      lines: listOf(claimLine, 30),
      total_amount: amount,
      external_receipt_number: text(80),
      payment_date: recentDate(now),
      payment_method: method,
      remarks: optional(text(1_000)),
      receipt_image: isFamily ? receiptPhoto : optional(receiptPhoto),
    },
  );
  checkLines(call, sent.lines);
  // Lines of 25000 and 10000 need a total of exactly 35000.
  if (sumOf(sent.lines) !== sent.total_amount) {
    throw invalid({ total_amount: ['The lines do not add up to the total of the receipt.'] });
  }
  // What a family sends in has a reviewer.
  for (const { payment_category_id: category, student_id: learner } of isFamily ? [] : sent.lines) {
    refuseEnteredAlready(
      call,
      { category: requireCategory(call, category), learner },
      sent.external_receipt_number,
      'external_receipt_number',
    );
  }
  const image = sent.receipt_image as CheckedFile | null;
  // The total is stored beside the lines and stays as it is: distribute may divide it anew, but
  // not change it.
  const claim = db.run(
    `INSERT INTO payment_claims (school_id, school_year_id, system_receipt_number, external_receipt_number, payment_date,
       payment_method, remarks, total, status, file_id, submitted_by, submitted_at)
     VALUES (?, ?, ?, ?, ?, ?, ?, ?, 'pending', ?, ?, ?)`,
    [
      viewer.school_id,
      viewer.school_year_id,
      newSerialNumber('CLM', sent.payment_date),
      sent.external_receipt_number,
      sent.payment_date,
      sent.payment_method,
      sent.remarks,
      sent.total_amount,
      image && keepFile(db, image, now),
      viewer.account.id,
      now.toISOString(),
    ],
  ).id;
  // Has to come before accept, which reads the lines back from the database to make the payments.
  storeLines(call, claim, sent.lines);
  // Who collects has seen the money.
  if (!isFamily) accept(call, claim);
  // Read after accept, so that the reply has the status and reviewer set there.
  const submitted = stored(call, claim);
  if (isFamily) {
    // Read back for the learners' sections, which the sent lines don't have.
    const lines = linesOf(call, claim);
    const sections = lines.map(({ section_id }) => section_id);
    tellReviewers(call, claim, sections, newsOf(submitted));
    if (lines[0]) tellNextReceiver(call, lines[0].learner_id);
  }
  return submitted;
}

const newsOf = ({ system_receipt_number, total_amount }: ReceiptClaim) =>
  `${system_receipt_number} · ${pesoText(total_amount)}`;

/** A claim after a write, for the reply. The audit log then names it, and its learner if it is about one alone. */
function stored(call: Call, id: number): ReceiptClaim {
  const claim = call.db.get<StoredClaim>(`${selectClaims} WHERE q.id = ?`, [id]);
  if (!claim) throw notFound();
  const lines = linesOf(call, id);
  nameLearner(call.event, [...new Set(lines.map(({ learner_id }) => learner_id))]);
  // The reply grants neither right, whoever asks; the list works them out.
  const told = claimOf(call, { claim, lines, mayReview: false, mayTakeBack: false });
  // When cash is taken back, takeBackCash has set its own text by now, and ??= keeps it.
  call.event.details ??= `${newsOf(told)} · ${told.status.replace('_', ' ')}`;
  return told;
}

/** Makes a payment of each line, unless it was paid in another way meanwhile. */
function accept(call: Call, id: number): void {
  // Checks neither rights nor approval itself. Before it, submit calls checkLines, and review
  // calls requireReviewable and requireApproved.
  const { db, viewer, now } = call;
  const claim = db.get<StoredClaim>(`${selectClaims} WHERE q.id = ?`, [id]);
  if (!claim) throw notFound();
  // The payments carry the claim's id, by which takeBackCash finds them later. Their date is that
  // of the receipt, not of its approval.
  const payments = linesOf(call, id).map((part) =>
    addPayment(call, {
      category: requireCategory(call, part.category_id),
      learner: part.learner_id,
      amount: part.amount,
      date: claim.payment_date,
      method: claim.payment_method,
      reference: claim.external_receipt_number,
      claim: id,
    }),
  );
  // One payment that isn't official_paid is enough to make the whole receipt pending_remittance,
  // the only accepted status from which it can be taken back.
  const isHeld = db.get(
    `SELECT 1 FROM payments WHERE id IN (SELECT value FROM json_each(?)) AND status <> 'official_paid'`,
    [JSON.stringify(payments)],
  );
  db.run('UPDATE payment_claims SET status = ?, reviewed_by = ?, reviewed_at = ? WHERE id = ?', [
    isHeld ? 'pending_remittance' : 'verified',
    viewer.account.id,
    now.toISOString(),
    id,
  ]);
}

function inNoClass(lines: StoredLine[]): string | null {
  const gone = lines.find(({ section_id }) => section_id === null);
  return gone ? `On no class list now: ${gone.name}.` : null;
}

/** A notice that was changed waits for its approval anew; money for it is accepted after that. */
function requireApproved(call: Call, lines: StoredLine[]): void {
  // The payment would stand in no class's books.
  const gone = inNoClass(lines);
  if (gone) throw new RequestError(422, `${gone} Reject this receipt, or enroll the learner first.`);
  // The status is looked up again because checkLines saw the notice as it was when the receipt
  // came in.
  const open = lines.find((part) => requireCategory(call, part.category_id).status !== 'approved');
  if (!open) return;
  const problem = `“${open.title}” is no longer approved. Approve the notice first, then this receipt.`;
  throw new RequestError(422, problem);
}

/**
 * By default the claim comes from the request's path; review passes in the one it has loaded,
 * which saves a second read. Rights are checked before the status, so who may not review gets a
 * 403 even for a receipt that has been decided on.
 */
function requireReviewable(call: Call, { claim, lines, mayReview } = requireClaim(call)) {
  if (!mayReview || claim.submitted_by === call.viewer.account.id) throw forbidden();
  if (claim.status !== 'pending') throw new RequestError(422, 'This receipt has already been reviewed.');
  return { claim, lines };
}

/**
 * A rejection goes one of three ways: repeated by the same account, it just returns the claim; for
 * accepted cash it goes to takeBack; a pending receipt is only marked. Approval is for pending
 * receipts alone.
 */
function review(call: Call): ReceiptClaim {
  const { viewer } = call;
  const known = requireClaim(call);
  const sent = readFields(call.body, { decision, version: optional(text()) });
  if (sent.decision === 'reject') {
    const { status, reviewed_by } = known.claim;
    // Sent by another tab, which still shows it as it was.
    if (status === 'rejected' && reviewed_by === viewer.account.id) return stored(call, known.claim.id);
    // The status is part of the version, so a page that still shows the receipt as pending can't
    // undo an acceptance it never showed. Its request goes on to requireReviewable, which refuses
    // it. A missing version doesn't match either.
    const isSeen = sent.version === versionOf(known.claim, known.lines);
    if (status === 'pending_remittance' && isSeen) return takeBack(call, known);
  }
  const { claim, lines } = requireReviewable(call, known);
  if (sent.decision === 'approve') {
    // An approval may come without a version, but one that is sent must match. A new distribution
    // changes the lines and with them the version.
    if (sent.version && sent.version !== versionOf(claim, lines)) {
      throw overtaken(
        'This receipt was distributed anew meanwhile. Look at its breakdown again before you approve it.',
      );
    }
    requireApproved(call, lines);
    accept(call, claim.id);
  } else setRejected(call, claim);
  // Only a rejection gets a reason. A learner without a class is named first, and paidMeanwhile is
  // asked only if there is none.
  const why =
    sent.decision === 'reject' &&
    (inNoClass(lines) ?? paidMeanwhile(call, lines, claim.external_receipt_number));
  const reviewed = stored(call, claim.id);
  // Comes before notify sends news with the same path, so that the new message can't be among what
  // is settled.
  settlePaymentNews(call, claimPath(claim.id));
  notify(
    call,
    { user: claim.submitted_by },
    {
      title: reviewed.status === 'rejected' ? 'Your receipt was rejected' : 'Your receipt was accepted',
      body: [newsOf(reviewed), why].filter(Boolean).join('. '),
      path: linkTo(call, claimPath(claim.id)),
      tone: reviewed.status === 'rejected' ? 'warning' : 'success',
    },
  );
  return reviewed;
}

/**
 * Leaves payments alone, so an accepted claim has to go through takeBackCash as well. The reviewer
 * is now who rejected it, which is what lets them press again without an error.
 */
const setRejected = ({ db, viewer, now }: Call, { id }: StoredClaim) =>
  db.run("UPDATE payment_claims SET status = 'rejected', reviewed_by = ?, reviewed_at = ? WHERE id = ?", [
    viewer.account.id,
    now.toISOString(),
    id,
  ]);

/** It was accepted by mistake. */
function takeBack(call: Call, { claim, mayTakeBack }: KnownClaim): ReceiptClaim {
  // The right was worked out from the payments as they are now, so cash that was remitted after
  // the page was loaded is refused here.
  if (!mayTakeBack) {
    throw forbidden(
      'After its approval, only who holds all cash of a receipt or manages its notice can reject it, and only until that cash is remitted.',
    );
  }
  settlePaymentNews(call, claimPath(claim.id));
  // Works from the claim as loaded, where reviewed_by is still who accepted it and is told as the
  // holder of the cash. setRejected then puts the viewer in that place.
  takeBackCash(call, claim);
  setRejected(call, claim);
  return stored(call, claim.id);
}

/** Why what staff have entered was rejected, whoever presses again may not know: they had no answer to their first try. */
function askIfTakenBack(call: Call, told: ReceiptClaim): boolean {
  // Gives false while the receipt isn't rejected, and true if it was pending in the first reply
  // and is rejected now. Only one that was accepted on entry and rejected since goes on to the
  // error.
  if (!isRejected(call, told) || told.status === 'pending') return isRejected(call, told);
  throw overtaken(
    `${pesoText(told.total_amount)} was recorded at your first try as ${told.system_receipt_number}, and rejected since. Press again to record this one all the same.`,
  );
}

function distribute(call: Call): null {
  const { claim } = requireReviewable(call);
  const { lines } = readFields(call.body, { lines: listOf(claimLine, 30) });
  // The new lines may name other learners and notices, so they pass the same checks as at
  // submission.
  checkLines(call, lines);
  if (sumOf(lines) !== claim.total) {
    throw invalid({ lines: [`The lines must add up to the receipt’s total of ${moneyText(claim.total)}.`] });
  }
  // If the lines differ from before, an approval that sends the earlier version is refused from
  // now on.
  storeLines(call, claim.id, lines);
  // Called for what it writes to the audit log; the claim it returns isn't used.
  stored(call, claim.id);
  return null;
}

function evidence(call: Call): Reply {
  // Whoever may see the claim may see its photo, so the sender can open it as well as a reviewer.
  const { claim } = requireClaim(call);
  if (!claim.file_id) throw notFound('This receipt has no photo.');
  return fileReply(call.db, claim.file_id);
}
