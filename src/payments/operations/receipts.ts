/*
 * Handles paper receipts: claims for payments made elsewhere are submitted, distributed and
 * decided, and proof is attached to payments that are official already. Forms that fail their
 * check set the store's problem and send nothing. Otherwise the request runs as a callback within
 * write, which takes the message to show from it and resolves to whether it was saved. Receipt
 * images take a path of their own, through a window that is opened before the image is loaded.
 */
import { openFileWindow } from '@/app/export/fileWindow';
import { refusedWindow } from '@/app/export/ownWindows';
import { decidedAtOnce } from '@/app/http/lostAnswers';
import { describeRequestError, ShownError } from '@/app/http/reply';
import { sendableImage } from '@/app/ui/sendableImage';
import {
  addReceiptClaim,
  addReceiptEvidence,
  type Decision,
  decideReceiptClaim,
  distributeReceiptClaim,
  getClaimImage,
  getReceiptImage,
} from '../api';
import { centavosOf, pesosOf, pesoText, sumOf } from '../money';
import type { ReceiptClaim } from '../records';
import { lineProblem, noAllocation, type ReceiptLine } from '../rules/breakdown';
import { type NoticePayment, receiptable, replacesReceipt } from '../rules/notices';
import { change, emptyReceiptForm, type PaymentsStore, type ReceiptForm } from './store';
import { write } from './write';

/**
 * A list of pairs keeps the order of the fields and lets an optional one be left out by spreading
 * an empty list.
 */
type Fields = [name: string, value: string | File][];

/**
 * Called within the callbacks given to write, so preparing the photo is part of the write, and so
 * is a failure there.
 */
async function formData(fields: Fields): Promise<FormData> {
  const form = new FormData();
  for (const [name, value] of fields) {
    // The form has a photo as soon as it is chosen.
    form.append(name, typeof value === 'string' ? value : await sendableImage(value));
  }
  return form;
}

/** A payment that was made elsewhere, with its paper receipt. True when it was submitted. */
export async function submitReceiptClaim(
  store: PaymentsStore,
  { isFamily, today, form: name }: { isFamily: boolean; today: string; form?: string },
): Promise<boolean> {
  const { receiptForm: form, allocation } = store.get();
  const problem = lineProblem(
    form,
    allocation,
    'Complete the contribution, learner, and positive allocated amount on every line.',
  );
  // Only a family must add a photo; staff may submit with the receipt number alone.
  const missing = isFamily && !form.image && 'Add a clear photo of the printed receipt before submitting.';
  // A problem with the lines is told before a missing photo, so the user sees one at a time.
  if (problem || missing) {
    change(store, { problem: problem || missing || '' });
    return false;
  }
  // Taken from the form before the write starts, so what is typed during the upload doesn't change
  // what is sent.
  const fields = claimFields(form);
  const isSaved = await write(store, 'claim', async () => {
    const claim = await addReceiptClaim(await formData(fields), name);
    return { message: claimMessage(claim) };
  });
  // After a refusal the form keeps everything, so the user can correct it and submit again.
  if (isSaved) change(store, { receiptForm: emptyReceiptForm(today), allocation: noAllocation });
  return isSaved;
}

/**
 * Lines are sent under indexed names such as lines[0][student_id]. The total is summed from those
 * same lines and not typed, so two lines of 100.10 go out with 200.20.
 */
function claimFields(form: ReceiptForm): Fields {
  return [
    ...form.lines.flatMap((line, index) =>
      (['payment_category_id', 'student_id', 'amount'] as const).map((name): Fields[number] => [
        `lines[${index}][${name}]`,
        line[name],
      ]),
    ),
    ['total_amount', pesosOf(sumOf(form.lines, ({ amount }) => amount))],
    ['external_receipt_number', form.receiptNumber.trim()],
    ['payment_date', form.date],
    ['payment_method', form.method],
    ['remarks', form.remarks],
    ...(form.image ? [['receipt_image', form.image] as Fields[number]] : []),
  ];
}

/** No treasurer is asked before that. */
const toRemit = 'The treasurer learns of it once you remit its cash.';

/**
 * Tells three outcomes apart by the status in the server's answer: cash that still has to be
 * remitted, a claim that waits for review, and any other status, which counts as verified.
 */
function claimMessage({ status, system_receipt_number: number, total_amount, has_evidence }: ReceiptClaim) {
  const total = pesoText(total_amount);
  if (status === 'pending_remittance') {
    return {
      title: 'Cash recorded with the teacher',
      text: `${number} records ${total} as teacher-held cash. It becomes officially paid after GPTA treasurer approval. ${toRemit}`,
    };
  }
  return {
    title: status === 'pending' ? 'Receipt submitted for review' : 'Receipt verified',
    text: `${number} covers ${total}. The paper receipt number ${has_evidence ? 'and compressed image are' : 'is'} saved for audit.`,
  };
}

/** True when the claim has been decided. */
export function reviewReceiptClaim(
  store: PaymentsStore,
  claim: ReceiptClaim,
  decision: Decision,
): Promise<boolean> {
  const send = async () => {
    const { status } = await decidedAtOnce(decideReceiptClaim(claim, decision));
    const number = claim.system_receipt_number;
    // A rejection is settled by the decision itself; the status matters only after an approval,
    // where it tells whether the cash must still be remitted.
    if (decision === 'reject') return { message: { title: 'Receipt rejected', text: number } };
    if (status !== 'pending_remittance') return { message: { title: 'Receipt verified', text: number } };
    const text = `${number} now awaits GPTA treasurer approval. ${toRemit}`;
    return { message: { title: 'Cash recorded with the teacher', text } };
  };
  return write(store, 'claim-review', send, { failureTitle: 'Review failed' });
}

/**
 * The lines go out as given, without a check here. The caller gets no result, so the outcome shows
 * only in the store.
 */
export async function saveClaimDistribution(
  store: PaymentsStore,
  claim: ReceiptClaim,
  lines: ReceiptLine[],
): Promise<void> {
  await write(store, 'distribute', async () => {
    await distributeReceiptClaim(claim.id, lines);
    return {
      message: {
        title: 'Receipt distribution updated',
        text: 'The paper total was distributed across validated learner and household balances. Review the final breakdown before approval.',
      },
    };
  });
}

/**
 * One paper receipt may cover several payments, each with its own share as typed text.
 */
type EvidenceForm = {
  payments: NoticePayment[];
  /** By payment. */
  amounts: Record<number, string>;
  receiptNumber: string;
  date: string;
  image: File | null;
  remarks: string;
};

/**
 * Returns an empty string when the form may be sent.
 */
function evidenceProblem({ payments, amounts }: EvidenceForm): string {
  if (payments.length === 0) {
    return 'Choose at least one officially paid collection covered by this paper receipt.';
  }
  // The limit itself is allowed: with 250.00 not yet receipted, 250.00 fits and 250.01 doesn't.
  // Zero never fits.
  const fits = (payment: NoticePayment) => {
    const amount = centavosOf(amounts[payment.id]);
    return amount > 0 && amount <= receiptable(payment);
  };
  return payments.every(fits)
    ? ''
    : 'Enter a positive receipt amount for every selected item, not exceeding its unreceipted official amount.';
}

/** Proof for what is paid already; it never makes another payment. True when it was attached. */
export async function attachOfficialReceipt(
  store: PaymentsStore,
  form: EvidenceForm,
  name?: string,
): Promise<boolean> {
  const { payments, amounts } = form;
  const problem = evidenceProblem(form);
  // The photo is tested here and not in evidenceProblem, because this also narrows form.image to a
  // File for the fields below.
  if (problem || !form.image) {
    change(store, { problem: problem || 'Add a photo of the official receipt.' });
    return false;
  }
  const amountOf = ({ id }: NoticePayment) => centavosOf(amounts[id]);
  // The replaces field is sent only for payments whose receipt this one replaces. The total adds
  // up the same centavos as the lines, so both agree: 10010 + 19990 = 30000, or 300.00.
  const fields: Fields = [
    ...payments.flatMap(
      (payment, index): Fields => [
        [`lines[${index}][collection_id]`, String(payment.id)],
        [`lines[${index}][amount]`, pesosOf(amountOf(payment))],
        ...(replacesReceipt(payment) ? ([[`lines[${index}][replaces]`, '1']] as Fields) : []),
      ],
    ),
    ['total_amount', pesosOf(payments.reduce((sum, payment) => sum + amountOf(payment), 0))],
    ['external_receipt_number', form.receiptNumber.trim()],
    ['receipt_date', form.date],
    ['remarks', form.remarks],
    ['receipt_image', form.image],
  ];
  return write(store, 'evidence', async () => {
    const numbers = await addReceiptEvidence(await formData(fields), name);
    const text = `${numbers.system_receipt_number} reflects paper receipt ${numbers.external_receipt_number} and is available by QR verification.`;
    return { message: { title: 'Official receipt attached', text } };
  });
}

/**
 * SVG is left out on purpose: opened as a page of its own it can run scripts, which these formats
 * can't.
 */
const pictures = ['image/jpeg', 'image/png', 'image/webp'];

async function openImage(store: PaymentsStore, load: () => Promise<Blob>, title: string): Promise<void> {
  // Opened before anything is awaited, because browsers allow a new window only as the direct
  // result of a click.
  const imageWindow = openFileWindow('Loading the image');
  try {
    // Thrown inside the try, so that a blocked window ends in the same error message as a failed
    // download.
    if (imageWindow.isRefused)
      throw new ShownError(refusedWindow('Allow pop-ups for this site to open the image.', 'open the image'));
    const image = await load();
    // Inside our origin nothing but a picture may open.
    if (!pictures.includes(image.type)) throw new ShownError('This file is not an image.');
    imageWindow.show(image);
  } catch (failure) {
    // Without this the window would go on saying that the image is loading.
    imageWindow.close();
    const text = describeRequestError(failure);
    change(store, { message: { eyebrow: 'Class payments', type: 'error', title, text } });
  }
}

/**
 * The request is passed as a function, so it starts only after the window has been opened.
 */
export const openClaimEvidence = (store: PaymentsStore, claim: ReceiptClaim) =>
  openImage(store, () => getClaimImage(claim.id), 'Evidence unavailable');

export const openOfficialReceiptImage = (store: PaymentsStore, evidence: number) =>
  openImage(store, () => getReceiptImage(evidence), 'Official receipt image unavailable');
