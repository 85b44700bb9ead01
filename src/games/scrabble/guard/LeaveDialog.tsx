/*
 * Asks before a player leaves, while the store's `isLeaving` is set and the game isn't finished.
 * The host of a waiting room gets a choice between keeping the room and closing it; everyone else
 * gets one question whose words come from `leaveQuestion`. Confirming runs `leaveGame`, and
 * staying only takes `isLeaving` back, so the game itself is untouched.
 */
import { Button } from '@/app/ui/Button';
import { ModalDialog } from '@/app/ui/ModalDialog';
import { keepRoomOpen } from '../lobby/rooms';
import { useScrabble, useScrabbleState } from '../ScrabbleContext';
import { isPractice } from '../state';
import { leaveGame, leaveQuestion } from './leaving';

export function LeaveDialog() {
  const scrabble = useScrabble();
  const game = useScrabbleState((state) => state.game);
  const isOpen = useScrabbleState((state) => state.isLeaving);
  // While a request runs, the buttons that would start another are disabled; the one for staying
  // remains usable.
  const busy = useScrabbleState((state) => state.busy);
  // The game may end while its player still thinks about it.
  if (!game || game.status === 'finished' || !isOpen) return null;
  const close = () => scrabble.set({ isLeaving: false });
  const leave = () => void leaveGame(scrabble);
  // Seat 0 is the host's. Once the match is active the host resigns like any other player and gets
  // the question further down.
  const isHost = !isPractice(game) && game.status === 'waiting' && game.seat === 0;

  if (isHost) {
    // Changes only the words: listed or private, the room is kept by the same `keepRoomOpen`.
    const { listed } = game;
    return (
      <ModalDialog
        open
        eyebrow="Scrabble"
        title="Manage this waiting room"
        onClose={close}
        footer={
          <>
            <Button onClick={close}>Stay here</Button>
            <Button disabled={busy} onClick={() => void keepRoomOpen(scrabble)}>
              {listed ? 'List room & return' : 'Wait in lobby'}
            </Button>
            <Button variant="danger" disabled={busy} onClick={leave}>
              {busy ? 'Closing…' : 'Close room'}
            </Button>
          </>
        }
      >
        <p>
          {listed
            ? 'Return to the lobby while this room stays listed, or close it for everyone. A listed room starts automatically when every seat is filled.'
            : 'Return to the lobby while the private challenge waits for invited players, or close it for everyone.'}
        </p>
      </ModalDialog>
    );
  }
  const { title, text, confirm } = leaveQuestion(game);
  return (
    <ModalDialog
      open
      size="sm"
      eyebrow="Scrabble"
      title={title}
      onClose={close}
      footer={
        <>
          <Button onClick={close}>Keep playing</Button>
          <Button variant="danger-primary" disabled={busy} onClick={leave}>
            {busy ? 'Leaving…' : confirm}
          </Button>
        </>
      }
    >
      <p>{text}</p>
    </ModalDialog>
  );
}
