import type { GameLevelProfile } from './api';
import { scrabbleLevelStartXp } from './rules/scrabble/levels';

/** The points at which a level begins, in the games that have a scale of their own. */
const levelStart: Record<string, (level: number) => number> = {
  Scrabble: scrabbleLevelStartXp,
  Chess: (level) => 100 * (level - 1) ** 2,
};
const usualStart = (level: number) => 50 * (level - 1) ** 2;

/** `game` is the name of the game. */
export function levelProgress(game: string, { level, xp = 0, next_level_xp: next }: GameLevelProfile) {
  const reached = level || 1;
  if (!next) return { level: reached, xp, percent: 100, line: 'Top level reached' };
  const start = (levelStart[game] ?? usualStart)(reached);
  const percent = Math.min(100, Math.max(0, ((xp - start) / (next - start)) * 100));
  return { level: reached, xp, percent, line: `${Math.max(0, next - xp)} XP to Level ${reached + 1}` };
}
