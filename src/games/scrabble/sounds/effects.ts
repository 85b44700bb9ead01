/*
 * Composes the sounds of a move and of a game's end from single notes. Each function first wakes
 * the audio and gives up if there is none, then schedules its notes at once, with delays that set
 * the rhythm.
 */
import { playNote, resumeGameAudio } from './audio';
import type { MoveSound } from './moveSoundInfo';

const [c4, e4, f4, g4, c5, e5, g5, b5, c6] = [
  261.63, 329.63, 349.23, 392, 523.25, 659.25, 783.99, 987.77, 1046.5,
];
const bonusNotes: Record<string, number> = { TW: e5, DW: 587.33, START: 587.33, TL: c5 };

export function playMoveSound({ bonuses, wordCount, bingo, points }: MoveSound, topScore = false): void {
  if (!resumeGameAudio()) return;
  if (bingo) {
    for (const [place, note] of [c4, e4, g4, c5, e5, g5].entries()) {
      playNote(note, place * 0.09, 0.42, { type: place < 3 ? 'sine' : 'triangle', gain: 0.16 });
    }
    // A bingo has its own run of six notes and leaves out all the layers below.
    return;
  }
  playNote(g4, 0, 0.11, { type: 'triangle', gain: 0.09 });
  playNote(c5, 0.08, 0.15, { gain: 0.1 });
  for (const [place, bonus] of bonuses.entries()) {
    // A bonus missing from the table sounds at 493.88.
    playNote(bonusNotes[bonus] ?? 493.88, 0.14 + place * 0.07, 0.2, { type: 'triangle', gain: 0.12 });
  }
  if (wordCount > 1) {
    // Two words give three notes, three or more give all four.
    for (const [place, note] of [c5, e5, g5, c6].slice(0, Math.min(4, wordCount) + 1).entries()) {
      playNote(note, 0.2 + place * 0.07, 0.22, { gain: 0.11 });
    }
  }
  if (topScore || points >= 50) {
    for (const [place, note] of [e5, g5, b5].entries()) {
      playNote(note, 0.33 + place * 0.085, 0.3, { type: 'triangle', gain: 0.13 });
    }
  }
}

export function playGameEndSound(won = false): void {
  if (!resumeGameAudio()) return;
  // A win rises through five notes, any other end falls through four.
  for (const [place, note] of (won ? [c4, e4, g4, c5, e5] : [g4, f4, e4, c4]).entries()) {
    playNote(note, place * 0.13, 0.4, { type: won ? 'triangle' : 'sine', gain: 0.12 });
  }
}
