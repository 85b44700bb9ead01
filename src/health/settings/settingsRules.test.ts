/*
 * Checks that blank lines and either kind of line end leave the count right.
 */
import { expect, test } from 'vitest';
import { optionsIn } from './settingsRules';

test.each([
  ['', 0],
  ['Tall', 1],
  ['Tall\r\nStunted', 2],
  ['\nTall\n  \n\nStunted\n', 2],
])('%j holds %i options', (text, count) => {
  expect(optionsIn(text)).toBe(count);
});
