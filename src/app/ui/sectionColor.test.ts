/*
 * Pins the accent colour that a section's name leads to; null gets the same one as 'Record'.
 */
import { expect, test } from 'vitest';
import { sectionColorStyle } from './sectionColor';

test.each([
  ['', '#2475b8'],
  [null, '#2475b8'],
  ['Record', '#2475b8'],
  ['abc', '#19846a'],
  ['Grade 8 - Sampaguita, Special Program in Journalism', '#19846a'],
])('%j always gets %s', (section, accent) => {
  expect(sectionColorStyle(section)['--section-color']).toBe(accent);
});
