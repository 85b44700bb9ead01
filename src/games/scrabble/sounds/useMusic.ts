/*
 * Ties the tune to the game: it runs while music is on and the game is active without a pause. One
 * effect starts and stops it, the other passes on a new level as the board fills, so a laid tile
 * does not run the first one again.
 */
import { useEffect } from 'react';
import { useScrabble, useScrabbleState } from '../ScrabbleContext';
import { setMusicIntensity, startMusic, stopMusic } from './music';

/** The fuller the board, the livelier. */
const intensityOf = (tiles: number) => (tiles > 90 ? 2 : tiles > 35 ? 1 : 0);

export function useMusic(): void {
  const scrabble = useScrabble();
  const isOn = useScrabbleState((state) => state.isMusicOn);
  const isPlaying = useScrabbleState(({ game }) => game?.status === 'active' && !game.pause);
  const intensity = useScrabbleState(({ game }) => intensityOf(Object.keys(game?.board ?? {}).length));

  useEffect(() => {
    if (!isOn || !isPlaying) return;
    // Reads the board at the time of the call, so a press long after the effect ran still starts
    // at the present level.
    const start = () => startMusic(intensityOf(Object.keys(scrabble.get().game?.board ?? {}).length));
    start();
    // The browser may have waited for a press.
    window.addEventListener('pointerdown', start, { once: true });
    window.addEventListener('keydown', start, { once: true });
    return () => {
      window.removeEventListener('pointerdown', start);
      window.removeEventListener('keydown', start);
      stopMusic();
    };
  }, [scrabble, isOn, isPlaying]);

  useEffect(() => setMusicIntensity(intensity), [intensity]);
}
