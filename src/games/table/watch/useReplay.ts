import { useEffect, useState } from 'react';
import type { OnlineGame } from '../types';
import { lastStep } from './replay';

export const speeds = [0.5, 1, 2, 4] as const;
export type Speed = (typeof speeds)[number];
const stepTime = 1200;

/** Where the viewer stands in a game that may still go on. Without a chosen step, they see its newest board. */
export function useReplay(game: OnlineGame, begin = game.status === 'finished' ? 0 : null) {
  const [chosen, setChosen] = useState(begin);
  const [isPlaying, setPlaying] = useState(false);
  const [speed, setSpeed] = useState<Speed>(1);
  const last = lastStep(game);
  const step = Math.min(chosen ?? last, last);
  const isAtEnd = step >= last;
  const isRunning = game.status !== 'finished';
  /** At the end of a game that goes on, the viewer is back in it. */
  const go = (target: number | null) =>
    setChosen(isRunning && target !== null && target >= last ? null : target);

  useEffect(() => {
    if (!isPlaying) return;
    if (isAtEnd) {
      setPlaying(false);
      if (isRunning) setChosen(null);
      return;
    }
    const timer = setTimeout(() => setChosen(step + 1), stepTime / speed);
    return () => clearTimeout(timer);
  }, [isPlaying, isAtEnd, isRunning, step, speed]);

  return {
    step,
    last,
    isLive: chosen === null,
    isPlaying,
    speed,
    setSpeed,
    /** A replay that runs goes on from there. */
    go,
    /** Null follows the newest board. */
    stopAt(target: number | null): void {
      setPlaying(false);
      go(target);
    },
    togglePlaying(): void {
      if (isAtEnd) setChosen(0);
      setPlaying(!isPlaying);
    },
  };
}
export type Replay = ReturnType<typeof useReplay>;
