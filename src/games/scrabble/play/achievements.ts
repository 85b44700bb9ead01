import { pageStorage, readJson, writeStorageSafely } from '@/app/storage';
import { parseWordScores } from '../../rules/scrabble/moves';
import type { ScrabbleMove } from '../../rules/scrabble/types';

const key = 'nimbra:scrabble:solo-word-achievements:v1';
export const achievementThresholds = [20, 30, 40, 50, 60, 70, 80, 90, 100];

type Counts = Record<string, number>;
/** By account: a computer may have several players. */
const readAll = () => readJson<Record<string, Counts>>(pageStorage('local'), key) ?? {};

export const soloAchievements = (userId: number): Counts => readAll()[userId] ?? {};

/** How many words of practice games have reached each threshold. */
export function countWordAchievements(userId: number, move: ScrabbleMove | undefined): void {
  if (!move) return;
  const words = parseWordScores(move);
  const before = soloAchievements(userId);
  const counts = achievementThresholds.map((threshold) => [
    threshold,
    (before[threshold] ?? 0) + words.filter(({ points }) => points >= threshold).length,
  ]);
  const all = { ...readAll(), [userId]: Object.fromEntries(counts) };
  writeStorageSafely(pageStorage('local'), key, JSON.stringify(all));
}
