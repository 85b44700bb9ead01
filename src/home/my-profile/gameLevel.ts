import type { GameLevelProfile } from '@/games/api';

type LeveledGame = 'scrabble' | 'chess';

/** The points at which a level begins. */
const levelStart: Record<LeveledGame, (level: number) => number> = {
  scrabble: (level) => 50 * (level - 1) * level,
  chess: (level) => 100 * (level - 1) ** 2,
};

/** How much of the present level is done, in percent; the top level is full. */
export function levelProgress(game: LeveledGame, profile: GameLevelProfile): number {
  const next = profile.next_level_xp;
  if (!next) return 100;
  const start = levelStart[game](profile.level ?? 1);
  return Math.min(100, Math.max(0, (((profile.xp ?? 0) - start) / (next - start)) * 100));
}

/** The last tenth level reached; 0 before the first. */
export function milestone(level = 1): number {
  return Math.floor(level / 10) * 10;
}
