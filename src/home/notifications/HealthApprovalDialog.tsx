/*
 * Asks for confirmation, then approves the pending health submissions with one request. The text
 * that comes back goes to onApproved, whose caller closes the dialog; after a failure it stays
 * open with the reason.
 */
import { useOperation } from '@/app/http/useOperation';
import { Button } from '@/app/ui/Button';
import { counted } from '@/app/ui/counted';
import { ModalDialog } from '@/app/ui/ModalDialog';
import { Notice } from '@/app/ui/Notice';
import { approveAllHealthSubmissions } from './api';

/**
 * The count only labels the button. It is not sent, so the number approved can differ from it.
 */
type Props = { count: number; onApproved: (text: string) => void; onClose: () => void };

export function HealthApprovalDialog({ count, onApproved, onClose }: Props) {
  const { busy, outcome, run } = useOperation();

  async function approve() {
    // Filled inside the callback, because the result of run only tells whether the operation
    // succeeded.
    let text = '';
    const isApproved = await run(
      'approve',
      async () => {
        text = await approveAllHealthSubmissions();
      },
      'Pending health submissions could not be approved.',
    );
    // Reached with an empty text after a failure, hence the check.
    if (isApproved) onApproved(text);
  }

  return (
    <ModalDialog
      open
      size="sm"
      eyebrow="Health approval queue"
      title="Approve all pending health submissions?"
      dismissible={busy === null}
      onClose={onClose}
      footer={
        <>
          <Button disabled={busy !== null} onClick={onClose}>
            Cancel
          </Button>
          <Button variant="primary" busy={busy !== null} onClick={approve}>
            {busy ? 'Approving…' : `Approve ${counted(count, 'submission')}`}
          </Button>
        </>
      }
    >
      <p>
        Each authorized pending health measurement in your current scope will be approved, audited, and
        counted toward the learner’s profile completion. Students will receive a bell notification.
      </p>
      {outcome?.failed && (
        <Notice tone="danger" title="Health approval failed">
          {outcome.text}
        </Notice>
      )}
    </ModalDialog>
  );
}
