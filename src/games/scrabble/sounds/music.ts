/*
 * Plays a looping tune in steps of two or three notes, at one of three levels of liveliness. The
 * timer, the step and the level belong to the module, so the page has a single tune. startMusic
 * plays a step at once and leaves the rest to an interval.
 */
import { pageStorage, readStorageSafely, writeStorageSafely } from '@/app/storage';
import { ensureGameAudio, playNote, resumeGameAudio } from './audio';

const key = 'nimbra:scrabble:music:v1';

export const musicEnabled = () => readStorageSafely(pageStorage('local'), key) !== 'off';
export const setMusicEnabled = (on: boolean) =>
  writeStorageSafely(pageStorage('local'), key, on ? 'on' : 'off');

const bass = [196, 220, 174.61, 196];
const melody = [1, 1.25, 1.5, 2, 1.5, 1.25, 1.125, 1.5];

let timer: ReturnType<typeof setInterval> | null = null;
let step = 0;
let level = 0;

const held = (intensity: number) => Math.min(2, Math.max(0, Math.floor(intensity)));

/** The tune rests while nobody looks. */
export function playMusicStep(): void {
  // Leaving before the step is counted lets the tune go on later from the same note.
  if (ensureGameAudio()?.context.state !== 'running' || document.hidden) return;
  // A bass note lasts four steps, a melody round eight: step 5 takes 220 and 1.25, which makes
  // 275.
  const ground = bass[Math.floor(step / 4) % 4] ?? 196;
  playNote(ground, 0, 0.55, { gain: 0.055, bus: 'music' });
  playNote(ground * (melody[step % 8] ?? 1), 0.05, 0.28, {
    type: level === 2 ? 'triangle' : 'sine',
    gain: 0.045 + 0.008 * level,
    bus: 'music',
  });
  if (level === 2 && step % 2 === 0) {
    playNote(ground * 2, 0.18, 0.1, { type: 'triangle', gain: 0.025, bus: 'music' });
  }
  step += 1;
}

export function startMusic(intensity = 0): void {
  level = held(intensity);
  if (!resumeGameAudio() || timer) return;
  playMusicStep();
  // The levels 0, 1 and 2 give 1050, 930 and 810 ms a step. An interval keeps its period, which is
  // why setMusicIntensity stops and starts a running tune.
  timer = setInterval(playMusicStep, 1050 - 120 * level);
}

export function stopMusic(): void {
  if (timer) clearInterval(timer);
  timer = null;
}

export function setMusicIntensity(intensity: number): void {
  if (held(intensity) === level) return;
  level = held(intensity);
  if (!timer) return;
  stopMusic();
  startMusic(level);
}
