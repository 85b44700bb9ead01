/*
 * Checks in tables which texts a search finds, and what a search turns into once the record it had
 * found is corrected.
 */
import { expect, test } from 'vitest';
import { finderOf, searchAfter } from './textSearch';

// In 'abad o' the single letter becomes ' o', which has to begin a word, and no word of that name
// does. Blanks find everything, while '%' leaves no words yet isn't blank, so it finds nothing.
test.each([
  ['de la pena', 'De la Peña, Jerome Lopez', true],
  ['Abad, Anthony Tanglao', 'Abad, Anthony Tanglao', true],
  ['tanglao abad', 'Abad, Anthony Tanglao', true],
  ['oneil jr', "O'Neil, Ana Jr.", true],
  ["o'neil-cruz", 'O’Neil Cruz, Ana', true],
  ['abad maria', 'Abad, Anthony Tanglao', false],
  ['abad t', 'Abad, Anthony Tanglao', true],
  ['abad o', 'Abad, Anthony Tanglao', false],
  ['delos reyes', 'De los Reyes, Ana', true],
  ['DE LA CRUZ juan', 'Dela Cruz, Juan', true],
  ['la paz', 'De la Paz, Ana', true],
  ['  ', 'Abad, Anthony', true],
  ['%', 'Abad, Anthony', false],
])('"%s" finds "%s": %s', (search, text, found) => {
  expect(finderOf(search)(text, null)).toBe(found);
});

const before = { id: 1, texts: ['Cruz, Ana', '108213200052'] };
const corrected = { id: 1, texts: ['Reyes, Ana', '108213200059'] };
const textsOf = ({ texts }: typeof before) => texts;

// '0052' matched the old text at index 1, so the new text at index 1 replaces the search.
test.each([
  ['108213200052', '108213200059'],
  ['0052', '108213200059'],
  ['cruz ana', 'Reyes, Ana'],
  // Still found, or never found by what was corrected.
  ['ana', 'ana'],
  ['room 4', 'room 4'],
  ['', ''],
])('a search for "%s" goes on with "%s"', (search, next) => {
  expect(searchAfter(search, [before], corrected, textsOf)).toBe(next);
});

test('a search that found others too, or not the corrected one, stays', () => {
  const other = { id: 2, texts: ['Cruz, Ben', ''] };
  // In turn: a second record in the list, only a different one, and none at all.
  for (const listed of [[before, other], [other], []]) {
    expect(searchAfter('cruz', listed, corrected, textsOf)).toBe('cruz');
  }
});
