/*
 * Offers the organiser a button that closes the open round after a confirmation. openRound
 * supplies the round and the number of matches not begun; both shape the question, and the round
 * goes to `onClose` once the answer is yes.
 */
import { Button } from '@/app/ui/Button';
import { useConfirmDialog } from '@/app/ui/useConfirmDialog';
import type { GameTournament } from './api';
import { openRound } from './progress';

type Props = { tournament: GameTournament; busy: boolean; onClose: (round: number) => void };

/** For the organiser, when some players don't come to their matches and all others wait. */
export function CloseRoundButton({ tournament, busy, onClose }: Props) {
  const { confirmAction, confirmationModal } = useConfirmDialog({ eyebrow: tournament.name });
  const { round, missing } = openRound(tournament);
  // Stands below the hook, since React needs the same hooks to run on every render, also when
  // there is nothing to close.
  if (!tournament.can_manage || missing === 0) return null;

  async function ask() {
    const matches = missing === 1 ? 'One match has' : `${missing} matches have`;
    const outcome =
      round === 0
        ? 'that counts for nobody, and the playoffs follow.'
        : 'whoever agreed to a time goes on, or else who stood better after the round robin.';
    const isSure = await confirmAction({
      title: 'Close this round',
      text: `${matches} not begun: ${outcome} Games that run are played to their end. This cannot be undone.`,
      confirmLabel: 'Close round',
      danger: true,
    });
    // `round` is the one from the render in which the button was clicked, so a poll that arrives
    // while the question is open doesn't change which round is sent.
    if (isSure) onClose(round);
  }
  return (
    <>
      <Button disabled={busy} onClick={() => void ask()}>
        Close this round
      </Button>
      {confirmationModal}
    </>
  );
}
