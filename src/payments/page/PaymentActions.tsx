/*
 * Draws the row of payment buttons, deciding from the loaded workspace and its notices which ones
 * appear. Refreshing and the guide are there from the start; the rest need a workspace. A click
 * either opens a dialog through the store or calls a start operation, except for the guide, whose
 * open state is kept here.
 */
import {
  BookOpenText,
  HandCoins,
  Paperclip,
  Plus,
  ReceiptText,
  RefreshCw,
  Send,
  UsersRound,
} from 'lucide-react';
import { useState } from 'react';
import { useWorkspace } from '@/app/shell/workspace';
import { Button } from '@/app/ui/Button';
import { IconButton } from '@/app/ui/IconButton';
import { loadPayments } from '../operations/load';
import { startCashAllocation, startReceiptClaim } from '../operations/start';
import { openDialog, usePayments, usePaymentsStore } from '../operations/store';
import { claimableNotices, isApproved, receiptablePayments, remittablePayments } from '../rules/notices';
import { PaymentGuideDialog } from './PaymentGuideDialog';

/** What this account may begin; each step appears once there is something to do it with. */
export function PaymentActions() {
  const { access } = useWorkspace();
  const store = usePaymentsStore();
  const workspace = usePayments((state) => state.workspace);
  // Disables the refresh button during a load, so it can't begin a second one.
  const loading = usePayments((state) => state.loading);
  const [guideOpen, setGuideOpen] = useState(false);
  // Before the first load this is an empty list, so the checks on notices below find nothing and
  // their buttons stay hidden.
  const notices = workspace?.categories ?? [];
  // Returns a handler instead of opening at once, so `open('remit')` can be given directly to
  // `onClick`. These kinds need no notice id, unlike the dialogs opened from a table row.
  const open = (kind: 'create' | 'collectors' | 'remit' | 'evidence') => () => openDialog(store, { kind });
  return (
    <>
      <IconButton
        icon={RefreshCw}
        label="Refresh payments"
        disabled={loading}
        onClick={() => void loadPayments(store)}
      />
      {access.isStaff ? (
        <IconButton icon={BookOpenText} label="Parent payment guide" onClick={() => setGuideOpen(true)} />
      ) : (
        <Button icon={BookOpenText} onClick={() => setGuideOpen(true)}>
          Parent payment guide
        </Button>
      )}
      {workspace?.can_create && (
        <Button icon={Plus} variant="primary" onClick={open('create')}>
          Create payment
        </Button>
      )}
      {workspace?.can_manage_collectors && (
        <Button icon={UsersRound} onClick={open('collectors')}>
          Designated collectors
        </Button>
      )}
      {notices.some((notice) => isApproved(notice) && notice.can_collect) && (
        <Button icon={HandCoins} onClick={() => startCashAllocation(store)}>
          Record cash allocation
        </Button>
      )}
      {workspace && claimableNotices(workspace).length > 0 && (
        <Button
          icon={ReceiptText}
          variant={workspace.can_create ? 'secondary' : 'primary'}
          title="Create a new payment claim using an existing paper receipt"
          onClick={() => startReceiptClaim(store)}
        >
          New receipt claim
        </Button>
      )}
      {receiptablePayments(notices).length > 0 && (
        <Button
          icon={Paperclip}
          title="Attach the official paper receipt to an already-paid collection; this does not create another payment"
          onClick={open('evidence')}
        >
          Attach to paid record
        </Button>
      )}
      {remittablePayments(notices).length > 0 && (
        <Button icon={Send} onClick={open('remit')}>
          Remit to GPTA treasurer
        </Button>
      )}
      <PaymentGuideDialog open={guideOpen} onClose={() => setGuideOpen(false)} />
    </>
  );
}
