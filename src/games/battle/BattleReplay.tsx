/*
 * Draws the slider, the play button and the speed choice for a replay that is steered from
 * outside. It keeps no state, so each control calls the replay object and the slider follows its
 * step.
 */
import { Button } from '@/app/ui/Button';
import { SpeedSelect } from '../table/watch/SpeedSelect';
import type { Replay } from '../table/watch/useReplay';

type Props = { replay: Replay; isFinished: boolean };

/** The way back through a battle; while a former board is shown, nothing on it moves. */
export function BattleReplay({ replay, isFinished }: Props) {
  // Stopping at null instead of a turn number ends the look back; whether the battle is finished
  // changes only that button's label.
  const { step, last, isPlaying, stopAt, togglePlaying } = replay;
  return (
    <div className="battle-replay" data-print="hide">
      <label>
        Replay · Turn {step} / {last}
        <input
          type="range"
          aria-label="Battle replay turn"
          min={0}
          max={last}
          value={step}
          onChange={(event) => stopAt(Number(event.target.value))}
        />
      </label>
      <div className="match-buttons">
        <Button size="sm" disabled={last === 0} onClick={togglePlaying}>
          {isPlaying ? 'Pause' : 'Play replay'}
        </Button>
        <SpeedSelect label="Battle playback speed" replay={replay} />
        <Button size="sm" onClick={() => stopAt(null)}>
          {isFinished ? 'Final board' : 'Live board'}
        </Button>
      </div>
    </div>
  );
}
