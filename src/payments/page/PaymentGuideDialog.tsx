/*
 * Wraps the payment walkthrough in a large modal whose open state belongs to the caller; the
 * footer button and the dialog's own closing both call `onClose`.
 */
import { Button } from '@/app/ui/Button';
import { ModalDialog } from '@/app/ui/ModalDialog';
import { PaymentWalkthrough } from '../PaymentWalkthrough';

export function PaymentGuideDialog({ open, onClose }: { open: boolean; onClose: () => void }) {
  return (
    <ModalDialog
      open={open}
      size="xl"
      eyebrow="Parent / guardian walkthrough"
      title="How to submit and track a payment"
      onClose={onClose}
      footer={
        <Button variant="primary" onClick={onClose}>
          Got it
        </Button>
      }
    >
      <PaymentWalkthrough />
    </ModalDialog>
  );
}
