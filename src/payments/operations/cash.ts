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
import { pesosOf, pesoText, sumOf } from '../money';
import type { PaymentCollection, PaymentNotice, Remittance } from '../records';
import { isComplete, noAllocation } from '../rules/breakdown';
import { isOfficial } from '../rules/labels';
import { loadPayments } from './load';
import { onceOnly } from './onceOnly';
import { change, emptyReceiptForm, type PaymentsStore } from './store';
import { write } from './write';

/** Cash from one learner or household. What is official at once is shown as a receipt. */
export async function recordCollection(
  store: PaymentsStore,
  notice: PaymentNotice,
  collection: CollectionBody,
): Promise<void> {
  await write(store, 'collect', async () => {
    const payment = await onceOnly([notice.id, collection], (headers) =>
      addCollection(notice.id, collection, headers),
    );
    if (isOfficial(payment)) return { dialog: { kind: 'receipt', notice: notice.id, payment } };
    const learner = store.get().workspace?.students.find(({ id }) => id === Number(payment.student_id));
    return {
      message: {
        title: 'Cash recorded with the teacher',
        text: `${learner?.name ?? 'The learner'} has ${pesoText(payment.amount)} held by the collecting teacher. It becomes officially paid after GPTA treasurer approval of the remittance.`,
      },
    };
  });
}

/**
 * Cash for several contributions and children, one payment after the other. Each line leaves the form as soon as it is
 * recorded: whoever presses again after a failure records the rest only.
 */
export async function recordCashAllocations(store: PaymentsStore, today: string): Promise<void> {
  const { receiptForm, workspace } = store.get();
  const { date: payment_date, method: payment_method, remarks } = receiptForm;
  const notices = new Map(workspace?.categories.map((notice) => [String(notice.id), notice]));
  const lines = [...receiptForm.lines];
  if (!lines.length || !lines.every(isComplete)) {
    const problem = 'Complete each contribution, learner, and amount before recording cash.';
    return change(store, { problem });
  }
  if (!lines.every(({ payment_category_id }) => notices.get(payment_category_id)?.can_collect)) {
    const problem = 'Cash allocation supports only contributions within your collection scope.';
    return change(store, { problem });
  }
  const payerOf = (learner: string) =>
    workspace?.parents.find(({ student_id }) => String(student_id) === learner)?.id ?? null;
  const orphan = lines.find(
    ({ payment_category_id, student_id }) =>
      notices.get(payment_category_id)?.is_per_parent && !payerOf(student_id),
  );
  if (orphan) {
    const problem = 'A family contribution requires a linked parent or guardian for the selected learner.';
    return change(store, { problem });
  }

  const recorded: PaymentCollection[] = [];
  const isSaved = await write(store, 'allocate', async () => {
    for (const line of lines) {
      const notice = notices.get(line.payment_category_id);
      const collection = {
        student_id: Number(line.student_id),
        parent_id: notice?.is_per_parent ? payerOf(line.student_id) : null,
        amount_paid: Number(line.amount),
        payment_date,
        payment_method,
        remarks: remarks || null,
      };
      const payment = await onceOnly([line.payment_category_id, collection], (headers) =>
        addCollection(Number(line.payment_category_id), collection, headers),
      );
      recorded.push(payment);
      const rest = lines.slice(recorded.length);
      change(store, { receiptForm: { ...store.get().receiptForm, lines: rest } });
    }
    const isHeld = recorded.some((payment) => !isOfficial(payment));
    const total = pesoText(pesosOf(sumOf(recorded, ({ amount }) => amount)));
    const text = `${recorded.length} learner allocation(s) totaling ${total} were saved.`;
    const later = ' They remain teacher-held until remitted and approved by the GPTA treasurer.';
    return {
      message: {
        title: isHeld ? 'Cash allocations recorded with the teacher' : 'Cash allocations recorded',
        text: isHeld ? text + later : text,
      },
    };
  });
  if (isSaved) change(store, { receiptForm: emptyReceiptForm(today), allocation: noAllocation });
  else if (recorded.length > 0) {
    const { problem } = store.get();
    // The balances behind the rest have changed.
    await loadPayments(store);
    change(store, { problem: `${recorded.length} of ${lines.length} payments are recorded. ${problem}` });
  }
}

export async function updateCollectionAmount(
  store: PaymentsStore,
  payment: PaymentCollection,
  amount_paid: string,
): Promise<void> {
  if (!(Number(amount_paid) > 0)) {
    const message = { title: 'Amount required', text: 'Enter an amount greater than zero.' };
    return change(store, { message: { eyebrow: 'Class payments', type: 'warning', ...message } });
  }
  const send = async () => {
    await changeCollection(payment.id, {
      amount_paid: Number(amount_paid),
      payment_date: payment.date ?? undefined,
      receipt_number: payment.receipt_number ?? null,
      payment_method: payment.method ?? 'cash',
      remarks: payment.remarks ?? null,
    });
    const text = 'The learner payment amount was updated successfully.';
    return { message: { title: 'Payment updated', text } };
  };
  await write(store, 'correct', send, { failureTitle: 'Payment update failed' });
}

export async function archivePayment(store: PaymentsStore, payment: PaymentCollection): Promise<void> {
  const send = async () => {
    await archiveCollection(payment.id);
    const text = 'The learner payment was archived and remains available in the audit trail.';
    return { message: { title: 'Payment archived', text } };
  };
  await write(store, 'archive', send, { failureTitle: 'Archive failed' });
}

export async function designateCollectors(store: PaymentsStore, accounts: number[]): Promise<void> {
  await write(store, 'collectors', async () => {
    await saveCollectors(store.get().schoolYearId, accounts);
    const who = accounts.length === 1 ? '1 teacher is' : `${accounts.length} teachers are`;
    return {
      message: {
        title: 'Collectors updated',
        text: `${who} designated for school-wide payment collection. GPTA cash they receive remains teacher-held until treasurer approval.`,
      },
    };
  });
}

export async function submitRemittance(store: PaymentsStore, remittance: RemittanceBody): Promise<void> {
  if (remittance.collection_ids.length === 0) {
    return change(store, { problem: 'Choose at least one teacher-held GPTA collection to remit.' });
  }
  await write(store, 'remit', async () => {
    const sent = await onceOnly(remittance, (headers) => addRemittance(remittance, headers));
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
    const { remittance_number, total_amount } = await decideRemittance(remittance.id, decision);
    const title = decision === 'approve' ? 'Remittance approved' : 'Remittance returned to teacher';
    return { message: { title, text: `${remittance_number} · ${pesoText(total_amount)}` } };
  };
  await write(store, 'remittance', send, { failureTitle: 'Remittance review failed' });
}
