/*
 * Lets the player challenge one other person to a match with a chosen clock. The dialog is open
 * for as long as the shared state holds a challenged player, and closing it sets that to null.
 * Sending creates a room with that person as the only invitee, and the shared busy flag locks both
 * footer buttons meanwhile.
 */
import { useState } from 'react';
import { Button } from '@/app/ui/Button';
import { ChoiceField } from '@/app/ui/ChoiceField';
import { ModalDialog } from '@/app/ui/ModalDialog';
import { ScrabblePhoto } from '../info/ScrabblePhoto';
import { useScrabble, useScrabbleState } from '../ScrabbleContext';
import { type RoomClock, roomClocks } from './formats';
import { createScrabbleRoom } from './rooms';

/**
 * A clock without a value gets 'classic' as its value in the field, and send turns that back into
 * the empty one which the room expects.
 */
const clocks = roomClocks.map(({ value, label }) => ({
  value: value || 'classic',
  label: value ? label : 'Classic · no turn timer',
}));

/**
 * The key makes a new dialog for each player, so a clock picked for one person is not carried over
 * to the next.
 */
export function ChallengeDialog() {
  const player = useScrabbleState((state) => state.challenged);
  return player && <Challenge key={player.id} player={player} />;
}

function Challenge({ player }: { player: { id: number; name: string } }) {
  const scrabble = useScrabble();
  const busy = useScrabbleState((state) => state.busy);
  const [clock, setClock] = useState('classic');
  const close = () => scrabble.set({ challenged: null });

  // The room is not listed, so the challenge goes out through the invitation.
  async function send(): Promise<void> {
    const isSent = await createScrabbleRoom(scrabble, {
      format: '2',
      clock: clock === 'classic' ? '' : (clock as RoomClock),
      invitees: [player.id],
      listed: false,
    });
    // Closes only on success. Otherwise the dialog stays open with the chosen clock, ready for
    // another try.
    if (isSent) close();
  }

  return (
    <ModalDialog
      open
      size="sm"
      eyebrow="Direct challenge"
      title={`Challenge ${player.name || 'player'}`}
      unsaved={false}
      onClose={close}
      footer={
        <>
          <Button disabled={busy} onClick={close}>
            Cancel
          </Button>
          <Button variant="primary" disabled={busy} onClick={() => void send()}>
            {busy ? 'Creating…' : 'Create challenge'}
          </Button>
        </>
      }
    >
      <p>
        <ScrabblePhoto id={player.id} name={player.name} /> <strong>{player.name}</strong> One versus one
      </p>
      <ChoiceField label="Game mode" choices={clocks} value={clock} onChange={setClock} />
      <p>The invitation will show this mode before the player accepts or declines.</p>
    </ModalDialog>
  );
}
