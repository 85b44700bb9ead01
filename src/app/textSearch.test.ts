import { expect, test } from 'vitest';
import { finderOf } from './textSearch';

test.each([
  ['de la pena', 'De la Peña, Jerome Lopez', true],
  ['Abad, Anthony Tanglao', 'Abad, Anthony Tanglao', true],
  ['tanglao abad', 'Abad, Anthony Tanglao', true],
  ['oneil jr', "O'Neil, Ana Jr.", true],
  ["o'neil-cruz", 'O’Neil Cruz, Ana', true],
  ['abad maria', 'Abad, Anthony Tanglao', false],
  ['abad t', 'Abad, Anthony Tanglao', true],
  ['abad o', 'Abad, Anthony Tanglao', false],
  ['  ', 'Abad, Anthony', true],
  ['%', 'Abad, Anthony', false],
])('"%s" finds "%s": %s', (search, text, found) => {
  expect(finderOf(search)(text, null)).toBe(found);
});
