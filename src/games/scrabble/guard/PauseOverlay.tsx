import { useEffect } from 'react';
import { Button } from '@/app/ui/Button';
import type { ScrabbleGame } from '../../rules/scrabble/types';
import { formatCountdown, secondsUntil } from '../info/times';
import { useMoment } from '../info/useMoment';
import { useScrabble, useScrabbleState } from '../ScrabbleContext';
import { isPractice } from '../state';
import { resumeGame } from './pauses';
import './PauseOverlay.css';

/** Covers the board: nobody studies it while the clocks stand still. */
export function PauseOverlay({ game }: { game: ScrabbleGame }) {
  const scrabble = useScrabble();
  const busy = useScrabbleState((state) => state.busy);
  const { pause } = game;
  const left = secondsUntil(pause?.ends_at, useMoment(Boolean(pause), 250));
  const isOver = Boolean(pause) && left === 0 && isPractice(game);

  // The server ends the pause of an online game.
  useEffect(() => {
    if (isOver) void resumeGame(scrabble);
  }, [isOver, scrabble]);

  if (!pause) return null;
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
        <p>The board and game clock resume in {formatCountdown(left)}.</p>
        {pause.is_mine && (
          <Button variant="primary" disabled={busy} onClick={() => void resumeGame(scrabble)}>
            Resume now
          </Button>
        )}
      </div>
    </div>
  );
}
