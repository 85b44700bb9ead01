/*
 * Asks a player whose turn was flagged for a sign of life. It has no state or timer of its own:
 * the time left, the sending and a failure come from the caller, who also ends it by no longer
 * rendering it.
 */
import { Button } from '@/app/ui/Button';
import { ModalDialog } from '@/app/ui/ModalDialog';
import { Notice } from '@/app/ui/Notice';

type Props = {
  /** Until the seat resigns. */
  left: string;
  mayAnswer: boolean;
  isSending: boolean;
  failure: string;
  /**
   * Called by the button and, as `onClose`, by the dialog, so closing counts as an answer.
   */
  onRespond: () => void;
};

export const InactivityWarning = ({ left, mayAnswer, isSending, failure, onRespond }: Props) => (
  <ModalDialog
    open
    urgent
    size="sm"
    dismissible={false}
    title="Are you still playing?"
    onClose={onRespond}
    footer={
      <Button variant="primary" autoFocus disabled={isSending || !mayAnswer} onClick={onRespond}>
        I’m here · keep playing
      </Button>
    }
  >
    <p>
      The other players voted to flag your inactive turn. Respond or make a move within {left} to stay in the
      game.
    </p>
    <p>If you do not respond, your seat resigns. Team and elimination rules apply.</p>
    {failure && <Notice tone="danger">{failure}</Notice>}
  </ModalDialog>
);
