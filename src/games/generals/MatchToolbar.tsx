/*
 * Draws the buttons above a match and asks for confirmation before a resignation. Apart from
 * printing, the actions go to the parent through callbacks; the only state held here is whether
 * the question is open. The bar is marked to be left out of print.
 */
import { useState } from 'react';
import { Button } from '@/app/ui/Button';
import { ModalDialog } from '@/app/ui/ModalDialog';
import { printGameRecord } from '../print/PrintedGameRecord';
import type { GeneralsGame } from './api';

type Props = {
  /**
   * Side and status decide about the resign button: it is there for a seated player until the game
   * is finished. Side 0 is a seat, so the test is against null.
   */
  game: GeneralsGame;
  /** An action is on its way to the server. */
  isPending: boolean;
  fullscreen: boolean;
  onFullscreen: () => void;
  /**
   * Called after the player has confirmed, not on the first press.
   */
  onResign: () => void;
  /**
   * Its button is disabled while an action is pending, as are both resign buttons; full screen and
   * printing stay usable.
   */
  onLeave: () => void;
};

export function MatchToolbar({ game, isPending, fullscreen, onFullscreen, onResign, onLeave }: Props) {
  const { code, status, my_side } = game;
  const [isResigning, setResigning] = useState(false);
  return (
    <div className="match-buttons match-buttons--top" data-print="hide">
      <Button size="sm" disabled={isPending} onClick={onLeave}>
        ← Games
      </Button>
      <span>
        <strong>Room {code}</strong> {status}
      </span>
      <Button size="sm" onClick={onFullscreen}>
        {fullscreen ? 'Exit full screen' : 'Full screen'}
      </Button>
      <Button size="sm" onClick={() => void printGameRecord()}>
        Print record
      </Button>
      {my_side !== null && status !== 'finished' && (
        <Button size="sm" disabled={isPending} onClick={() => setResigning(true)}>
          Resign
        </Button>
      )}
      <ModalDialog
        open={isResigning}
        size="sm"
        title="Resign this game?"
        onClose={() => setResigning(false)}
        footer={
          <>
            <Button onClick={() => setResigning(false)}>Keep playing</Button>
            <Button
              variant="danger"
              disabled={isPending}
              onClick={() => {
                // The question closes at once, without waiting for the server to answer the
                // resignation.
                setResigning(false);
                onResign();
              }}
            >
              Resign
            </Button>
          </>
        }
      >
        <p>Your opponent will win. This cannot be undone.</p>
      </ModalDialog>
    </div>
  );
}
