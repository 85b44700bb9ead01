/*
 * Shows whose pause it is and counts down to its end. The remaining seconds are worked out from
 * `ends_at` and the present moment, so no counter has to be kept. The player who paused can resume
 * early, through the same `resumeGame` that ends a practice pause when its time is up.
 */
import { useEffect } from 'react';
import { Button } from '@/app/ui/Button';
import type { ScrabblePause } from '../../rules/scrabble/types';
import { clockText } from '../../table/room/roomVotes';
import { useMoment } from '../../table/useMoment';
import { secondsUntil } from '../info/times';
import { useScrabble, useScrabbleState } from '../ScrabbleContext';
import { resumeGame } from './pauses';
import './PauseOverlay.css';

/** Covers the board: nobody studies it while the clocks stand still. */
export function PauseOverlay({ pause }: { pause: ScrabblePause | null | undefined }) {
  // The hooks live in `Paused`, so they run only while there is a pause.
  return pause ? <Paused pause={pause} /> : null;
}

function Paused({ pause }: { pause: ScrabblePause }) {
  const scrabble = useScrabble();
  const busy = useScrabbleState((state) => state.busy);
  const left = secondsUntil(pause.ends_at, useMoment(true, 250));
  // A practice game has no server to end its pause. As a boolean this changes once when the count
  // reaches zero, so the effect doesn't run again with each second.
  const isOver = left === 0 && scrabble.isPractice();

  // The server ends the pause of an online game.
  useEffect(() => {
    if (isOver) void resumeGame(scrabble);
  }, [isOver, scrabble]);

  return (
    <div
      className="pause-overlay"
      role="dialog"
      aria-label="Game paused"
      data-own={pause.is_mine || undefined}
    >
      <div>
        <p className="eyebrow">ONE PAUSE PER PLAYER</p>
        <h2>{pause.is_mine ? 'Your game is paused' : `${pause.name} paused the game`}</h2>
        <p>The board and game clock resume in {clockText(left)}.</p>
        {pause.is_mine && (
          <Button variant="primary" disabled={busy} onClick={() => void resumeGame(scrabble)}>
            Resume now
          </Button>
        )}
      </div>
    </div>
  );
}
