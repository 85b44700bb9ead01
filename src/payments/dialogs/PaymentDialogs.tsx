/*
 * Decides which dialog lies over the payments page. The store’s `dialog` comes first; when it is
 * empty, the parameters of the address are consulted, so a record can be opened by a link. Claims
 * and notices are looked up by id in the present data, and nothing is shown when one isn’t found.
 * Closing clears the source that opened the dialog: the store’s entry or the parameters.
 */
import { useState } from 'react';
import { useSearchParams } from 'react-router';
import { useWorkspace } from '@/app/shell/workspace';
import { centavosOf, pesoText } from '../money';
import { archivePayment } from '../operations/cash';
import { archivePaymentNotice } from '../operations/notices';
import { openDialog, useLoadedWorkspace, usePayments, usePaymentsStore } from '../operations/store';
import type { PaymentNotice } from '../records';
import { payerName } from '../rules/labels';
import { classesAsked } from '../rules/notices';
import { ArchiveDialog } from './ArchiveDialog';
import { ClaimAuditDialog } from './ClaimAuditDialog';
import { ClaimDistributionDialog } from './ClaimDistributionDialog';
import { CollectionReceiptDialog } from './CollectionReceiptDialog';
import { CollectorsDialog } from './CollectorsDialog';
import { CreatePaymentDialog } from './CreatePaymentDialog';
import { EditCollectionDialog } from './EditCollectionDialog';
import { EditPaymentDialog } from './EditPaymentDialog';
import { OfficialReceiptDialog } from './OfficialReceiptDialog';
import { PaymentDetailsDialog } from './PaymentDetailsDialog';
import { PaymentStatisticsDialog } from './PaymentStatisticsDialog';
import { ReceiptClaimDialog } from './ReceiptClaimDialog';
import { RecordCashDialog } from './RecordCashDialog';
import { RemittanceDialog } from './RemittanceDialog';

/** The dialog that is open over the page; `notices` are those that its filters leave. */
export function PaymentDialogs({ notices }: { notices: readonly PaymentNotice[] }) {
  const store = usePaymentsStore();
  const dialog = usePayments((state) => state.dialog);
  const claims = usePayments((state) => state.claims);
  const workspace = useLoadedWorkspace();
  const { categories } = workspace;
  const { access } = useWorkspace();
  const [params, setParams] = useSearchParams();
  // The whole pair of value and setter is handed to the register. It lives here because this
  // component stays mounted while registers close and open, so a chosen status carries over to the
  // next notice.
  const registerStatus = useState('');
  const close = () => openDialog(store, null);
  // Students get the same form for a receipt claim as families do.
  const isFamily = access.isStudent || access.isFamily;

  if (!dialog) {
    // A link to a record opens it as it is by now.
    const linked = <Item extends { id: number }>(items: readonly Item[] | undefined, name: string) =>
      items?.find(({ id }) => String(id) === params.get(name));
    // Removes the three parameters together, as a payment is looked up within its notice, and
    // leaves the rest of the address alone. Replacing the history entry keeps Back from opening
    // the record again.
    const closeLinked = () => {
      for (const name of ['submission', 'notice', 'payment']) params.delete(name);
      setParams(params, { replace: true });
    };
    // A submission takes precedence over a notice in the same address.
    const audited = linked(claims, 'submission');
    if (audited) return <ClaimAuditDialog claim={audited} onClose={closeLinked} />;
    const found = linked(categories, 'notice');
    // A payment is sought within the notice found. With notice=7&payment=5 its receipt opens; if
    // that notice has no payment 5, its register opens instead; payment=5 without a notice opens
    // nothing.
    const payment = linked(found?.collections, 'payment');
    if (!found) return null;
    return payment ? (
      <CollectionReceiptDialog notice={found} payment={payment} onClose={closeLinked} />
    ) : (
      <PaymentDetailsDialog notice={found} registerStatus={registerStatus} onClose={closeLinked} />
    );
  }

  // Some kinds of dialog carry no notice, hence the check before its id is read.
  const notice = 'notice' in dialog ? categories.find(({ id }) => id === dialog.notice) : undefined;
  // The kinds handled here do without a notice and return. They have to come before the null check
  // further down, which would hide them.
  switch (dialog.kind) {
    case 'metric':
      return <PaymentStatisticsDialog metric={dialog.metric} notices={notices} onClose={close} />;
    case 'create':
      return <CreatePaymentDialog onClose={close} />;
    case 'collectors':
      return <CollectorsDialog onClose={close} />;
    case 'remit':
      return <RemittanceDialog onClose={close} />;
    case 'evidence':
      return <OfficialReceiptDialog onClose={close} />;
    case 'claim':
    case 'allocate':
      return (
        <ReceiptClaimDialog
          isCash={dialog.kind === 'allocate'}
          isFamily={isFamily}
          isStaff={access.isStaff}
          onClose={close}
        />
      );
    // The claim is read from the present list, so the dialog shows its current state and
    // disappears if the claim leaves the list.
    case 'distribute': {
      const claim = claims.find(({ id }) => id === dialog.claim);
      return claim ? <ClaimDistributionDialog claim={claim} onClose={close} /> : null;
    }
  }

  // The remaining kinds need their notice. It can be missing once the workspace has been loaded
  // anew, and then nothing is drawn.
  if (!notice) return null;
  switch (dialog.kind) {
    case 'details':
      return <PaymentDetailsDialog notice={notice} registerStatus={registerStatus} onClose={close} />;
    case 'edit':
      return <EditPaymentDialog notice={notice} onClose={close} />;
    case 'archive':
      // A gpta notice is described as asked of the whole school, others by the names of their
      // classes. The sentence about money appears only if something has been collected: 23,880
      // gives “₱23,880.00”, and 0 leaves it out.
      return (
        <ArchiveDialog
          eyebrow="Confirm payment archive"
          title="Archive payment notice?"
          confirmLabel="Archive notice"
          onConfirm={() => void archivePaymentNotice(store, notice)}
          onClose={close}
        >
          Archive <strong>{notice.title || 'this payment notice'}</strong>? It is asked of{' '}
          {notice.category_type === 'gpta' ? 'the whole school' : classesAsked(notice, workspace).join(', ')}.
          Existing receipts will remain in the audit trail.
          {centavosOf(notice.collected_total) > 0 &&
            ` The ${pesoText(notice.collected_total)} paid for it will leave the list of payments and all totals, those of families too, and can’t be brought back. It will count toward no other notice.`}
        </ArchiveDialog>
      );
    case 'collect':
      // The key starts a fresh form when the dialog is opened for another learner. Without it
      // React would keep the state of the form for the learner before.
      return (
        <RecordCashDialog key={dialog.learner} notice={notice} learnerId={dialog.learner} onClose={close} />
      );
    case 'receipt':
      // The payment comes with the dialog’s entry in the store and isn’t looked up again, unlike
      // one opened by a link.
      return <CollectionReceiptDialog notice={notice} payment={dialog.payment} onClose={close} />;
    case 'correct':
      return <EditCollectionDialog notice={notice} payment={dialog.payment} onClose={close} />;
    case 'archive-payment':
      // The payer’s name is worked out from the payment and the workspace, so the question names a
      // person even if the payment itself holds just a student id.
      return (
        <ArchiveDialog
          eyebrow="Confirm payment archive"
          title="Archive learner payment?"
          confirmLabel="Archive payment"
          onConfirm={() => void archivePayment(store, dialog.payment)}
          onClose={close}
        >
          Archive receipt <strong>{dialog.payment.receipt || 'this payment'}</strong>,{' '}
          {pesoText(dialog.payment.amount)} of <strong>{payerName(dialog.payment, workspace)}</strong>? The
          record will remain available in the audit trail.
        </ArchiveDialog>
      );
  }
}
