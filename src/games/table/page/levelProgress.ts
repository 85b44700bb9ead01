import type { GameLevelProfile } from '../../api';

/** `game` is the name of the game: a level of chess takes twice the points. */
export function levelProgress(game: string, { level, xp = 0, next_level_xp: next }: GameLevelProfile) {
  const reached = level || 1;
  if (!next) return { level: reached, xp, percent: 100, line: 'Top level reached' };
  const start = (game === 'Chess' ? 100 : 50) * (reached - 1) ** 2;
  const percent = Math.min(100, Math.max(0, ((xp - start) / (next - start)) * 100));
  return { level: reached, xp, percent, line: `${Math.max(0, next - xp)} XP to Level ${reached + 1}` };
}
