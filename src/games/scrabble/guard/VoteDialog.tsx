/*
 * Shows the open resignation vote of an online match to the players who are still in it. A
 * decision goes to the server, and the match that comes back replaces the one in the store; its
 * `my_vote` then swaps the voting buttons for one that leads back to the board. Hiding the dialog
 * is a matter of this client alone and casts no vote.
 */
import { useEffect } from 'react';
import { Button } from '@/app/ui/Button';
import { ModalDialog } from '@/app/ui/ModalDialog';
import type { ScrabbleMatch } from '../../rules/scrabble/types';
import { writeScrabble } from '../api';
import { hasLeft, onlineOf } from '../match/turn';
import { useScrabble, useScrabbleState } from '../ScrabbleContext';

/** After a resignation the others decide whether to go on. */
export function VoteDialog() {
  const scrabble = useScrabble();
  const match = useScrabbleState(onlineOf);
  const isOut = useScrabbleState(hasLeft);
  const isHidden = useScrabbleState((state) => state.isVoteHidden);
  const busy = useScrabbleState((state) => state.busy);
  const vote = match?.resignation_vote;
  // The effect depends on whether there is a vote, not on the vote object, which may be a new one
  // with each update of the match.
  const hasVote = Boolean(vote);

  // Another vote opens the dialog again.
  useEffect(() => {
    if (!hasVote) scrabble.set({ isVoteHidden: false });
  }, [hasVote, scrabble]);

  // Has to stay below the hooks, which React needs in the same order on every render.
  if (!match || !vote || isOut || isHidden) return null;
  const hide = () => scrabble.set({ isVoteHidden: true });
  // Sent through `scrabble.write`, like the other changes to a match; `busy` disables both choices
  // meanwhile.
  const decide = (decision: 'continue' | 'end') =>
    void scrabble.write(async () =>
      scrabble.update(await writeScrabble<ScrabbleMatch>(`${match.id}/resignation-vote`, { decision })),
    );
  return (
    <ModalDialog
      open
      eyebrow="Player resigned"
      title="Continue this match?"
      onClose={hide}
      footer={
        vote.my_vote ? (
          <Button onClick={hide}>Review board</Button>
        ) : (
          <>
            <Button variant="primary" disabled={busy} onClick={() => decide('continue')}>
              Continue playing
            </Button>
            <Button disabled={busy} onClick={() => decide('end')}>
              End game
            </Button>
          </>
        )
      }
    >
      <p>
        One player resigned. All remaining players vote. A majority to end closes the match; the highest
        current score wins. A tie continues play.
      </p>
      <p>
        {vote.votes_received} of {vote.eligible_seats.length} votes received.
        {vote.my_vote && ' Your vote is recorded.'}
      </p>
    </ModalDialog>
  );
}
