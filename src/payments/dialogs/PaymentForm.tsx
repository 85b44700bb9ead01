import type { ReactNode } from 'react';
import { FormDialog } from '@/app/ui/FormDialog';
import type { UnfinishedForm } from '@/app/ui/useUnfinishedText';
import { usePayments } from '../operations/store';
import './PaymentForm.css';

type Props = {
  size?: 'sm' | 'md' | 'lg' | 'xl';
  eyebrow: string;
  title: string;
  submitLabel: string;
  busyLabel?: string;
  /** Nothing can be sent as it stands. */
  disabled?: boolean;
  /** For a form whose text outlives its page. */
  unfinished?: UnfinishedForm;
  onSubmit: () => void;
  onClose: () => void;
  children: ReactNode;
};

/** A payments dialog with a form: it stays open while its write is under way, and tells the reason of a refusal beside the button. */
export function PaymentForm({
  submitLabel,
  busyLabel = 'Saving…',
  unfinished,
  onClose,
  children,
  ...dialog
}: Props) {
  const busy = usePayments((state) => state.busy !== null);
  const problem = usePayments((state) => state.problem);
  const refused = usePayments((state) => state.refused);
  return (
    <FormDialog
      {...dialog}
      submitLabel={busy ? busyLabel : submitLabel}
      busy={busy}
      dismissible={!busy}
      unsaved={unfinished?.unsaved}
      problem={problem}
      refused={refused}
      onClose={() => {
        unfinished?.end();
        onClose();
      }}
    >
      <fieldset className="payment-form" disabled={busy}>
        {unfinished?.offer}
        {children}
      </fieldset>
    </FormDialog>
  );
}
