/*
 * Checks the percentage and the line of text that levelProgress gives for games with different
 * level scales.
 */
import { expect, test } from 'vitest';
import { levelProgress } from './levelProgress';

// Generals level 3 starts at 50 × 2² = 200, so 250 XP is 50 of 250, or 20%. Chess level 3 starts
// at 100 × 2² = 400, so 250 XP lies below it and is held at 0.
test.each([
  ['Generals', { level: 3, xp: 250, next_level_xp: 450 }, 20, '200 XP to Level 4'],
  ['Chess', { level: 3, xp: 250, next_level_xp: 450 }, 0, '200 XP to Level 4'],
  ['Chess', { level: 2, xp: 50, next_level_xp: 400 }, 0, '350 XP to Level 3'],
  ['Chess', {}, 100, 'Top level reached'],
  ['Scrabble', { level: 3, xp: 450, next_level_xp: 600 }, 50, '150 XP to Level 4'],
  ['Dama', { level: 40, xp: 80_000, next_level_xp: null }, 100, 'Top level reached'],
  ['Dama', {}, 100, 'Top level reached'],
])('%s %o', (game, profile, percent, line) => {
  expect(levelProgress(game, profile)).toMatchObject({ percent, line });
});
