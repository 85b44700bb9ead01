/*
 * Puts a confirmation before the decision on a receipt claim when that claim can be taken back,
 * then passes the decision to the store operation. The hook draws nothing itself: its caller has
 * to render `confirmationModal` along with using `review`.
 */
import { useConfirmDialog } from '@/app/ui/useConfirmDialog';
import type { Decision } from '../api';
import { pesoText } from '../money';
import { reviewReceiptClaim } from '../operations/receipts';
import { usePaymentsStore } from '../operations/store';
import type { ReceiptClaim } from '../records';

/** Decides on a receipt. To reject one that was accepted takes money off the books, so that is asked first. */
export function useClaimReview() {
  const store = usePaymentsStore();
  const { confirmAction, confirmationModal } = useConfirmDialog({ eyebrow: 'Receipt audit' });

  // Whether to ask hangs on `can_take_back` alone. Declining gives false before anything is sent.
  async function review(claim: ReceiptClaim, decision: Decision): Promise<boolean> {
    if (claim.can_take_back && !(await confirmAction(questionOf(claim)))) return false;
    return reviewReceiptClaim(store, claim, decision);
  }
  return { review, confirmationModal };
}

function questionOf({ system_receipt_number, total_amount, lines }: ReceiptClaim) {
  // A learner with several lines is named once, and all lines without a name share one "a linked
  // learner".
  const learners = new Set(lines.map(({ learner_name }) => learner_name || 'a linked learner'));
  return {
    title: 'Reject accepted receipt?',
    text: `${system_receipt_number}, ${pesoText(total_amount)} for ${[...learners].join('; ')}, will no longer count as received. The families and the teacher who holds the cash are told. To count it again, it must be entered anew.`,
    confirmLabel: 'Reject receipt',
    danger: true,
  };
}
