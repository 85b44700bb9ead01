/*
 * Shows where a replay stands and passes the viewer's wishes on to it; it holds no state of its
 * own. The slider and the last button set the place through stopAt, the step buttons through go.
 */
import { Button } from '@/app/ui/Button';
import { SpeedSelect } from './SpeedSelect';
import type { Replay } from './useReplay';

type Props = { replay: Replay; line: string; isFinished: boolean };

export function ReplayControls({ replay, line, isFinished }: Props) {
  const { step, last, isPlaying, go, stopAt, togglePlaying } = replay;
  // The buttons are disabled at the ends, so go is not asked for a step below 0 or one past the
  // last. With no moves last is 0, and there is nothing to play. stopAt(null) names no step; its
  // button reads Live until the game is finished.
  return (
    <div className="replay-controls">
      <p className="match-line" aria-live="polite">
        {line}
      </p>
      <label className="replay-controls__timeline">
        Turn {step} of {last}
        <input
          type="range"
          aria-label="Replay turn"
          min={0}
          max={last}
          value={step}
          onChange={(event) => stopAt(Number(event.target.value))}
        />
      </label>
      <div className="match-buttons">
        <Button size="sm" variant="primary" disabled={last === 0} onClick={togglePlaying}>
          {isPlaying ? 'Pause' : 'Play replay'}
        </Button>
        <span className="replay-controls__speed">
          Speed
          <SpeedSelect label="Playback speed" replay={replay} />
        </span>
        <Button size="sm" disabled={step === 0} onClick={() => go(0)}>
          Start
        </Button>
        <Button size="sm" disabled={step === 0} onClick={() => go(step - 1)}>
          Previous
        </Button>
        <span>
          Move {step} / {last}
        </span>
        <Button size="sm" disabled={step === last} onClick={() => go(step + 1)}>
          Next
        </Button>
        <Button size="sm" onClick={() => stopAt(null)}>
          {isFinished ? 'Final position' : 'Live'}
        </Button>
      </div>
    </div>
  );
}
