/*
 * Keeps a running tally in the browser's local storage, per account, of how many practice words
 * reached each score threshold. Counting a move reads the account's tally, adds the move's words
 * and writes the whole record back, so the other accounts' tallies are carried along unchanged.
 */
import { pageStorage, readJson, writeStorageSafely } from '@/app/storage';
import { wordAchievements } from '../../rules/scrabble/achievements';
import { parseWordScores } from '../../rules/scrabble/moves';
import type { ScrabbleMove } from '../../rules/scrabble/types';

const key = 'nimbra:scrabble:solo-word-achievements:v1';

type Counts = Record<string, number>;
/** By account: a computer may have several players. */
const readAll = () => readJson<Record<string, Counts>>(pageStorage('local'), key) ?? {};

export const soloAchievements = (userId: number): Counts => readAll()[userId] ?? {};

/** How many words of practice games have reached each threshold. */
export function countWordAchievements(userId: number, move: ScrabbleMove | undefined): void {
  if (!move) return;
  const before = soloAchievements(userId);
  // A threshold without an earlier count starts from 0; with 3 kept and 1 word now, 4 is stored.
  const counts = Object.entries(wordAchievements(parseWordScores(move))).map(([threshold, words]) => [
    threshold,
    (before[threshold] ?? 0) + words,
  ]);
  const all = { ...readAll(), [userId]: Object.fromEntries(counts) };
  writeStorageSafely(pageStorage('local'), key, JSON.stringify(all));
}
