/*
 * Runs the writes on cash: recording it, correcting or archiving a payment, naming collectors, and
 * submitting or reviewing remittances. Each operation hands `write` a function that sends the
 * request and returns what to show afterwards, or throws. Input that can be refused beforehand
 * puts a problem or message into the store and sends nothing. Recording, alone or line by line,
 * goes through `record`, which turns a payment that is on record already into an error, so that a
 * second one takes another press.
 */
import { decidedAtOnce } from '@/app/http/lostAnswers';
import { firstOutcome, overtakenText, ShownError } from '@/app/http/reply';
import { mayPass } from '@/app/http/retryable';
import {
  addCollection,
  addRemittance,
  archiveCollection,
  type CollectionBody,
  changeCollection,
  type Decision,
  decideRemittance,
  type RemittanceBody,
  saveCollectors,
} from '../api';
import { moneyText, pesoText, sumOf } from '../money';
import { noFamilyText } from '../payers';
import type { PaymentCollection, PaymentNotice, RecordedCash, Remittance } from '../records';
import { lineProblem, noAllocation } from '../rules/breakdown';
import { isOfficial } from '../rules/labels';
import { change, emptyReceiptForm, type PaymentsState, type PaymentsStore } from './store';
import { write } from './write';

/**
 * Only builds the error; `record` throws it. The wording tells the same learner and contribution,
 * where a second payment may be meant, from cash that was first sent for somebody or something
 * else.
 */
function recordedBefore(
  payment: RecordedCash,
  { title }: PaymentNotice,
  collection: CollectionBody,
): ShownError {
  const { amount, receipt, student_id, student_name, notice_title } = payment;
  // Nobody can archive what is official.
  const wayBack = isOfficial(payment) ? '' : ' If that was a mistake, have it archived.';
  const paidFor = notice_title ?? title;
  // Ids are compared as numbers, since either side may hold text. A record without `notice_title`
  // takes the title of this notice and then differs by learner only.
  const isOther = Number(student_id) !== Number(collection.student_id) || paidFor !== title;
  return new ShownError(
    isOther
      ? `${pesoText(amount)} is on record already for ${student_name ?? 'another learner'} (${paidFor}) as ${receipt}.${wayBack} Press again to record this payment too.`
      : `${pesoText(amount)} is on record already as ${receipt}. Press again only if the learner has paid once more.`,
  );
}

/**
 * Catches a repeated payment in two ways: the failure carries the first outcome, or the request
 * succeeds with a payment whose id the notice listed already. The second needs `notice` as it was
 * read before this request; a notice without `collections` skips that check.
 */
async function record(
  notice: PaymentNotice,
  collection: CollectionBody,
  form?: string,
): Promise<PaymentCollection> {
  const payment = await addCollection(notice.id, collection, form).catch((failure) => {
    // The form was changed after a reply was lost, such as by a reference for the same cash.
    const first = firstOutcome<RecordedCash>(failure);
    // A failure without a first outcome goes on unchanged, so that its own text reaches the user.
    throw first ? recordedBefore(first, notice, collection) : failure;
  });
  // Its first reply was lost, and the page has been read anew since: the learner may well have paid a second time.
  if (notice.collections?.some((other) => other.id === payment.id)) {
    throw recordedBefore(payment, notice, collection);
  }
  return payment;
}

/** Cash from one learner or household. What is official at once is shown as a receipt. True when it was recorded. */
export function recordCollection(
  store: PaymentsStore,
  notice: PaymentNotice,
  collection: CollectionBody,
  form?: string,
): Promise<boolean> {
  return write(store, 'collect', async () => {
    const payment = await record(notice, collection, form);
    if (isOfficial(payment)) return { dialog: { kind: 'receipt', notice: notice.id, payment } };
    // Not official yet, so a message takes the place of the receipt. A learner who isn't in the
    // loaded workspace is called "The learner".
    const learner = store.get().workspace?.students.find(({ id }) => id === Number(payment.student_id));
    return {
      message: {
        title: 'Cash recorded with the teacher',
        text: `${learner?.name ?? 'The learner'} has ${pesoText(payment.amount)} held by the collecting teacher. It becomes officially paid after GPTA treasurer approval of the remittance.`,
      },
    };
  });
}

type CashLine = { notice: PaymentNotice; collection: CollectionBody };

/** What the lines of the form ask to record, or why they can't be recorded. */
function cashLines({ receiptForm, allocation, workspace }: PaymentsState): CashLine[] | { problem: string } {
  const incomplete = 'Complete each contribution, learner, and amount before recording cash.';
  const problem = lineProblem(receiptForm, allocation, incomplete);
  if (problem) return { problem };
  // All lines are checked before the first is sent: one bad line returns a problem, and nothing is
  // recorded.
  const found: CashLine[] = [];
  for (const { payment_category_id, student_id, amount } of receiptForm.lines) {
    const notice = workspace?.categories.find(({ id }) => String(id) === payment_category_id);
    // Also stops a line whose notice isn't in the loaded workspace.
    if (!notice?.can_collect) {
      return { problem: 'Cash allocation supports only contributions within your collection scope.' };
    }
    // The form holds ids as text, hence the conversion. A missing family matters only for
    // contributions per parent; for others `parent_id` is null anyway.
    const payer = workspace?.parents.find((parent) => String(parent.student_id) === student_id)?.id ?? null;
    if (notice.is_per_parent && !payer) {
      return { problem: noFamilyText };
    }
    const collection = {
      student_id: Number(student_id),
      parent_id: notice.is_per_parent ? payer : null,
      amount_paid: Number(amount),
      payment_date: receiptForm.date,
      payment_method: receiptForm.method,
      remarks: receiptForm.remarks || null,
    };
    found.push({ notice, collection });
  }
  return found;
}

/**
 * Cash for several contributions and children, one payment after the other. Each line leaves the form as soon as it is
 * recorded: whoever presses again after a failure records the rest only.
 */
export async function recordCashAllocations(store: PaymentsStore, today: string): Promise<void> {
  // The loop below goes by this list, made once, while the lines in the store dwindle.
  const lines = cashLines(store.get());
  if ('problem' in lines) return change(store, lines);
  const recorded: PaymentCollection[] = [];
  // The cast keeps TypeScript from narrowing this to `false`, as it doesn't follow the assignment
  // inside the callback.
  let isUnsure = false as boolean;
  const isSaved = await write(store, 'allocate', async () => {
    for (const { notice, collection } of lines) {
      try {
        recorded.push(await record(notice, collection));
      } catch (failure) {
        // A failure that may pass leaves open whether this line has arrived, so the payments are
        // marked stale below. It is thrown on, as `write` has to see it and the remaining lines
        // must not be sent.
        isUnsure = mayPass(failure);
        throw failure;
      }
      // Read anew after the wait, so that other changes to the form aren't overwritten. Lines are
      // sent in form order, so the first one left is the one just recorded; reordering them
      // meanwhile would drop the wrong one.
      const { receiptForm } = store.get();
      change(store, { receiptForm: { ...receiptForm, lines: receiptForm.lines.slice(1) } });
    }
    return { message: allocationMessage(recorded) };
  });
  if (isSaved) return change(store, { receiptForm: emptyReceiptForm(today), allocation: noAllocation });
  // With nothing recorded, the problem in the store stands as it is. Otherwise it gets a count in
  // front: if the second of three lines fails, it begins "1 of 3 payments are recorded." and the
  // form still holds two lines.
  if (recorded.length === 0) return;
  change(store, {
    problem: `${recorded.length} of ${lines.length} payments are recorded. ${store.get().problem}`,
    // The panel would suggest amounts anew: what is left stands there line by line.
    allocation: noAllocation,
    ...(isUnsure && { staleLists: ['payments'] }),
  });
}

function allocationMessage(recorded: readonly PaymentCollection[]) {
  const total = moneyText(sumOf(recorded, ({ amount }) => amount));
  const text = `${recorded.length} learner allocation(s) totaling ${total} were saved.`;
  // Of ₱100, ₱200 and ₱300 with only the last unofficial, the text names ₱600.00 in total and says
  // that ₱300.00 of it remains with the teacher.
  const held = recorded.filter((payment) => !isOfficial(payment));
  if (held.length === 0) return { title: 'Cash allocations recorded', text };
  const isAll = held.length === recorded.length;
  const what = isAll ? 'They remain' : `${moneyText(sumOf(held, ({ amount }) => amount))} of it remains`;
  return {
    title: 'Cash allocations recorded with the teacher',
    text: `${text} ${what} teacher-held until remitted and approved by the GPTA treasurer.`,
  };
}

export async function updateCollectionAmount(
  store: PaymentsStore,
  payment: PaymentCollection,
  amount_paid: string,
): Promise<void> {
  // Written as a negation so that text which is no number is refused too: NaN is neither above
  // zero nor at most zero.
  if (!(Number(amount_paid) > 0)) {
    const message = { title: 'Amount required', text: 'Enter an amount greater than zero.' };
    return change(store, { message: { eyebrow: 'Class payments', type: 'warning', ...message } });
  }
  const send = async () => {
    // The payment as the page has it. It is the base of the new values, of which only the amount
    // differs, and also goes along as what the user saw, with `theirs` from the store laid over
    // it.
    const shown = {
      amount_paid: payment.amount,
      payment_date: payment.date ?? undefined,
      receipt_number: payment.receipt_number ?? null,
      payment_method: payment.method ?? 'cash',
      remarks: payment.remarks ?? null,
    };
    const changed = { ...shown, amount_paid: Number(amount_paid) };
    await changeCollection(payment.id, changed, { ...shown, ...store.get().theirs });
    const text = 'The learner payment amount was updated successfully.';
    return { message: { title: 'Payment updated', text } };
  };
  await write(store, 'correct', send, { failureTitle: 'Payment update failed' });
}

export async function archivePayment(store: PaymentsStore, payment: PaymentCollection): Promise<void> {
  // Remembered before sending, to tell later whether the same question is still open.
  const question = store.get().dialog;
  const send = async () => {
    try {
      await archiveCollection(payment);
    } catch (failure) {
      // Compared by identity: a dialog that was opened during the wait is left alone. If the
      // question still stands and the payment was overtaken, the notice's details replace it, and
      // the failure is thrown on.
      const isAsked = question?.kind === 'archive-payment' && store.get().dialog === question;
      if (isAsked && overtakenText(failure)) {
        change(store, { dialog: { kind: 'details', notice: question.notice } });
      }
      throw failure;
    }
    const text = 'The learner payment was archived and remains available in the audit trail.';
    return { message: { title: 'Payment archived', text } };
  };
  await write(store, 'archive', send, { failureTitle: 'Archive failed' });
}

/** `shown` are those whom the dialog opened with. */
export async function designateCollectors(
  store: PaymentsStore,
  accounts: number[],
  shown: number[],
): Promise<void> {
  await write(store, 'collectors', async () => {
    const { schoolYearId, theirs } = store.get();
    // Copied, because sort works in place and the array belongs to the caller. Sorted by number,
    // so the same accounts give the same request in whatever order they were ticked.
    const user_ids = [...accounts].sort((one, other) => one - other);
    await saveCollectors(schoolYearId, { user_ids }, { user_ids: shown, ...theirs });
    const who = accounts.length === 1 ? '1 teacher is' : `${accounts.length} teachers are`;
    return {
      message: {
        title: 'Collectors updated',
        text: `${who} designated for school-wide payment collection. GPTA cash they receive remains teacher-held until treasurer approval.`,
      },
    };
  });
}

/** True when it was submitted. */
export async function submitRemittance(
  store: PaymentsStore,
  remittance: RemittanceBody,
  form?: string,
): Promise<boolean> {
  // Answers false without a request, just as the caller is told of a remittance that wasn't
  // submitted.
  if (remittance.collection_ids.length === 0) {
    change(store, { problem: 'Choose at least one teacher-held GPTA collection to remit.' });
    return false;
  }
  return write(store, 'remit', async () => {
    const sent = await addRemittance(remittance, store.get().remittances, form);
    const text = `${sent.remittance_number} totals ${pesoText(sent.total_amount)} and now awaits treasurer approval.`;
    return { message: { title: 'Remittance submitted to GPTA treasurer', text } };
  });
}

export async function reviewRemittance(
  store: PaymentsStore,
  remittance: Remittance,
  decision: Decision,
): Promise<void> {
  const send = async () => {
    // The message uses the number and total from the reply, not those of the remittance that was
    // passed in.
    const { remittance_number, total_amount } = await decidedAtOnce(
      decideRemittance(remittance.id, decision),
    );
    const title = decision === 'approve' ? 'Remittance approved' : 'Remittance returned to teacher';
    return { message: { title, text: `${remittance_number} · ${pesoText(total_amount)}` } };
  };
  await write(store, 'remittance', send, { failureTitle: 'Remittance review failed' });
}
