/*
 * Creates, approves and archives payment notices, each by handing `write` a function that sends
 * the request and returns what to show. A draft decides whether the form becomes one notice or a
 * package of several items; the body is built before `write` starts, so it holds the form as it
 * was at the press.
 */
import { decidedAtOnce } from '@/app/http/lostAnswers';
import { approveNotice, archiveNotice, createNotice, createPackage } from '../api';
import type { PaymentNotice } from '../records';
import { bodyOf, type PackageDraft, packageBody } from '../rules/noticeForm';
import { change, type PaymentsStore } from './store';
import { write } from './write';

/**
 * Passed along by the two creating writes only, for a record that was saved but can't be shown
 * yet.
 */
const unseen =
  'The record was saved, but the register could not refresh immediately. Use Refresh to synchronize the list.';

/**
 * Starts with a space because it is appended to a finished sentence; it is empty when nothing
 * awaits approval.
 */
const whoSees = ({ is_pending }: { is_pending?: boolean }) =>
  is_pending ? ' Families see it once it is approved.' : '';

/** True when it was created. */
export async function createNoticeOrPackage(
  store: PaymentsStore,
  draft: PackageDraft | null,
  form?: string,
): Promise<boolean> {
  const { noticeForm, schoolYearId } = store.get();
  if (!draft) {
    // A single notice is sent as not mandatory, whatever the form holds.
    const notice = bodyOf({ ...noticeForm, is_mandatory: false }, schoolYearId);
    return write(store, 'create', async () => {
      const created = await createNotice(notice, form);
      return {
        unseen,
        message: {
          title: 'Payment notice created',
          text: `The payment notice is now available in the authorized scope.${whoSees(created)}`,
        },
      };
    });
  }
  const body = packageBody(noticeForm, draft, schoolYearId);
  // A package that can't be built puts its problem into the store, and nothing is sent.
  if ('problem' in body) {
    change(store, { problem: body.problem });
    return false;
  }
  return write(store, 'create', async () => {
    const created = await createPackage(body, form);
    return {
      unseen,
      message: {
        title: 'Contribution package created',
        text: `${body.items.length} contribution items are now tracked independently by family or learner, including their subgroup labels.${whoSees(created)}`,
      },
    };
  });
}

export async function reviewPaymentNotice(store: PaymentsStore, notice: PaymentNotice): Promise<void> {
  await write(store, 'review', async () => {
    await decidedAtOnce(approveNotice(notice));
    // Approval shows no message of its own.
    return {};
  });
}

export async function archivePaymentNotice(store: PaymentsStore, notice: PaymentNotice): Promise<void> {
  const send = async () => {
    await archiveNotice(notice.id);
    const text = 'The payment notice was archived. Existing receipts remain in the audit trail.';
    return { message: { title: 'Payment archived', text } };
  };
  await write(store, 'archive', send, { failureTitle: 'Archive failed' });
}
