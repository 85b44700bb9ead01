import { onceOnly } from '@/app/offline/onceOnly';
import { approveNotice, archiveNotice, createNotice, createPackage } from '../api';
import type { PaymentNotice } from '../records';
import { bodyOf, type PackageDraft, packageBody } from '../rules/noticeForm';
import { change, type PaymentsStore } from './store';
import { write } from './write';

const unseen =
  'The record was saved, but the register could not refresh immediately. Use Refresh to synchronize the list.';

export async function createNoticeOrPackage(store: PaymentsStore, draft: PackageDraft | null): Promise<void> {
  const { noticeForm, schoolYearId } = store.get();
  if (!draft) {
    const notice = bodyOf({ ...noticeForm, is_mandatory: false }, schoolYearId);
    await write(store, 'create', async () => {
      await onceOnly(`notice ${notice.title}`, notice, (headers) => createNotice(notice, headers));
      return {
        unseen,
        message: {
          title: 'Payment notice created',
          text: 'The payment notice is now available in the authorized scope.',
        },
      };
    });
    return;
  }
  const body = packageBody(noticeForm, draft, schoolYearId);
  if ('problem' in body) return change(store, { problem: body.problem });
  await write(store, 'create', async () => {
    await onceOnly(`package ${body.package_title}`, body, (headers) => createPackage(body, headers));
    return {
      unseen,
      message: {
        title: 'Contribution package created',
        text: `${body.items.length} contribution items are now tracked independently by family or learner, including their subgroup labels.`,
      },
    };
  });
}

export async function reviewPaymentNotice(store: PaymentsStore, notice: PaymentNotice): Promise<void> {
  await write(store, 'review', async () => {
    await onceOnly(`approve notice ${notice.id}`, [notice.version], (headers) =>
      approveNotice(notice, headers),
    );
    return {};
  });
}

export async function archivePaymentNotice(store: PaymentsStore, notice: PaymentNotice): Promise<void> {
  const send = async () => {
    await onceOnly(`archive notice ${notice.id}`, null, (headers) => archiveNotice(notice.id, headers));
    const text = 'The payment notice was archived. Existing receipts remain in the audit trail.';
    return { message: { title: 'Payment archived', text } };
  };
  await write(store, 'archive', send, { failureTitle: 'Archive failed' });
}
