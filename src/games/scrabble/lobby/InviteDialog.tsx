/*
 * Lets a player select people for an existing room and send the invitations together. Whether the
 * dialog is open, who is selected and whether a request is running are read from the shared store,
 * so the rosters in the body change `invitees` and the button in the footer follows. Closing sets
 * `isInviting` to false and does not touch the selection.
 */
import { Button } from '@/app/ui/Button';
import { counted } from '@/app/ui/counted';
import { ModalDialog } from '@/app/ui/ModalDialog';
import type { ScrabbleMatch } from '../../rules/scrabble/types';
import { useScrabble, useScrabbleState } from '../ScrabbleContext';
import { OfflinePlayers, OnlinePlayers } from './PlayerChoice';
import { inviteToScrabbleRoom } from './rooms';

export function InviteDialog({ game }: { game: ScrabbleMatch }) {
  const scrabble = useScrabble();
  const isOpen = useScrabbleState((state) => state.isInviting);
  const invitees = useScrabbleState((state) => state.invitees);
  const busy = useScrabbleState((state) => state.busy);
  // A match without `invitations` gets an empty list, so the length test below needs no separate
  // check.
  const { id, code, max_players, invitations = [] } = game;
  const close = () => scrabble.set({ isInviting: false });
  const count = invitees.length;
  // At zero the label says what to do first, and the same count disables the button.
  const action = count === 0 ? 'Select players to invite' : `Invite ${counted(count, 'selected player')}`;
  return (
    <ModalDialog
      open={isOpen}
      eyebrow={`Room ${code}`}
      title="Invite players"
      unsaved={false}
      onClose={close}
      footer={
        <>
          <Button onClick={close}>Close</Button>
          <Button
            variant="primary"
            disabled={busy || count === 0}
            onClick={() => void inviteToScrabbleRoom(scrabble, id)}
          >
            {busy ? 'Sending…' : action}
          </Button>
        </>
      }
    >
      <p>
        The game starts when all {max_players || 2} players join. Share the room code or invite schoolmates.
      </p>
      {invitations.length > 0 && (
        <p>Invitations: {invitations.map(({ name, status }) => `${name} (${status})`).join(', ')}</p>
      )}
      <OnlinePlayers searchLabel="Filter online players" />
      <OfflinePlayers searchLabel="Search offline users" />
    </ModalDialog>
  );
}
