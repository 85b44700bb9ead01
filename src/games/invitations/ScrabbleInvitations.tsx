/*
 * Shows one Scrabble invitation at a time as a dialog in which the player can accept, decline or
 * add a note. useInvitations does the polling, picks the invitation and holds it back until the
 * page is quiet, while this component supplies the requests, the failure text and the page to
 * open. Both buttons go through respond and closing goes through dismiss, which also sends a
 * decline. Either way the note is read from state at the moment the answer is sent.
 */
import { useState } from 'react';
import { announce } from '@/app/events';
import { RequestError } from '@/app/http/send';
import { Button } from '@/app/ui/Button';
import { counted } from '@/app/ui/counted';
import { ModalDialog } from '@/app/ui/ModalDialog';
import { Notice } from '@/app/ui/Notice';
import { TextAreaField } from '@/app/ui/TextAreaField';
import { answerInvitation, listScrabbleInvitations, type ScrabbleInvitation } from './api';
import { useInvitations } from './useInvitations';

/**
 * Shared by the counter and the field's maxLength, so that the two agree.
 */
const longestNote = 300;

/**
 * Team play is decided first, whatever max_players says. Any other play_mode, null included, goes
 * by the count: 2 gives "1 versus 1", 4 gives "4-player free for all".
 */
function formatOf({ play_mode, max_players }: ScrabbleInvitation): string {
  if (play_mode === 'team') return '2 versus 2 teams';
  return max_players === 2 ? '1 versus 1' : `${max_players}-player free for all`;
}

/**
 * An empty message falls back too, because the dialog shows the error only when it is a non-empty
 * string.
 */
const serverText = (failure: unknown) =>
  (failure instanceof RequestError && (failure.response?.data as { message?: string } | null)?.message) ||
  'Could not respond to this challenge.';

export function ScrabbleInvitations({ userId }: { userId: number }) {
  // What was written to one host is not for the next.
  const [note, setNote] = useState({ to: 0, text: '' });
  // The id is compared on reading, so nothing has to be reset when the invitation changes: a note
  // kept for 5 reads as '' for 6.
  const noteTo = ({ id }: ScrabbleInvitation) => (note.to === id ? note.text : '');
  const { invitation, busy, error, respond, dismiss } = useInvitations<ScrabbleInvitation>({
    userId,
    list: listScrabbleInvitations,
    // Trimming happens only here, so the counter still counts outer spaces, and a note of nothing
    // but spaces is sent as null.
    answer: (invitation, decision) =>
      answerInvitation('scrabble', invitation.id, { decision, message: noteTo(invitation).trim() || null }),
    path: '/games/scrabble',
    describe: serverText,
    // Runs after each answer that the server took, including a decline sent once the dialog has
    // closed, but not after a failed one.
    onAnswered: () => announce('nimbra:scrabble-games-changed'),
  });
  // Also null while the hook waits for a quiet moment. The hooks above must run on every render,
  // so this return stays below them.
  if (!invitation) return null;
  const { id, from, turn_minutes } = invitation;
  const text = noteTo(invitation);
  return (
    <ModalDialog
      open
      eyebrow="Scrabble challenge"
      title={`${from || 'A classmate'} invited you`}
      unsaved={false}
      onClose={dismiss}
      footer={
        <>
          <Button disabled={busy} onClick={() => void respond('decline')}>
            Decline
          </Button>
          <Button variant="primary" disabled={busy} onClick={() => void respond('accept')}>
            Accept game
          </Button>
        </>
      }
    >
      <p>
        <strong>{formatOf(invitation)}</strong>{' '}
        {turn_minutes ? `Timed · ${counted(turn_minutes, 'minute')} per turn` : 'Classic · no turn timer'}
      </p>
      <p>You can keep playing your other matches while waiting for this one.</p>
      <TextAreaField
        label={`Message to ${from || 'the host'} optional`}
        hint={`${text.length}/${longestNote}`}
        placeholder="Add a short note with your response"
        maxLength={longestNote}
        value={text}
        onChange={(text) => setNote({ to: id, text })}
      />
      {error && <Notice tone="danger">{error}</Notice>}
    </ModalDialog>
  );
}
