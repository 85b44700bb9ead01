import type { ScoredWord } from './play.ts';

/** In points. */
export const achievementThresholds = [20, 30, 40, 50, 60, 70, 80, 90, 100];

/** By threshold, how many of the words have reached it. */
export const wordAchievements = (words: readonly ScoredWord[]): Record<string, number> =>
  Object.fromEntries(
    achievementThresholds.map((threshold) => [
      threshold,
      words.filter(({ points }) => points >= threshold).length,
    ]),
  );
