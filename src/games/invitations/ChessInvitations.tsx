/*
 * Shows a pending chess challenge as a dialog and sends the answer. The shared hook holds the
 * invitation, the busy state and the error; this component supplies the chess requests and the
 * wording. With no invitation it draws nothing.
 */
import { describeRequestError } from '@/app/http/reply';
import { Button } from '@/app/ui/Button';
import { ModalDialog } from '@/app/ui/ModalDialog';
import { Notice } from '@/app/ui/Notice';
import { answerInvitation, type ChessInvitation, listChessInvitations } from './api';
import { useInvitations } from './useInvitations';

/**
 * Seconds become minutes, so 600 reads "10 minute clock". Zero or a missing time reads "no clock",
 * and underscores in the mode become spaces.
 */
function clockOf({ mode, time_seconds }: Pick<ChessInvitation, 'mode' | 'time_seconds'>): string {
  const clock = time_seconds ? `${time_seconds / 60} minute clock` : 'no clock';
  return `${mode.replaceAll('_', ' ')} · ${clock}`;
}

export function ChessInvitations({ userId }: { userId: number }) {
  const { invitation, busy, error, respond, dismiss } = useInvitations<ChessInvitation>({
    userId,
    list: listChessInvitations,
    // The hook knows nothing of the kind of game, so the kind is filled in here beside the
    // invitation's id.
    answer: ({ id }, decision) => answerInvitation('chess', id, { decision }),
    path: '/games/chess',
    describe: describeRequestError,
  });
  if (!invitation) return null;
  return (
    <ModalDialog
      open
      eyebrow="Chess challenge"
      title={`${invitation.from || 'A school player'} invited you`}
      onClose={dismiss}
      footer={
        <>
          <Button disabled={busy} onClick={() => void respond('decline')}>
            Decline
          </Button>
          <Button variant="primary" disabled={busy} onClick={() => void respond('accept')}>
            Accept match
          </Button>
        </>
      }
    >
      <p>{clockOf(invitation)}</p>
      {error && <Notice tone="danger">{error}</Notice>}
    </ModalDialog>
  );
}
