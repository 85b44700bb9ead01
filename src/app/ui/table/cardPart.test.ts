/*
 * Pins which part of a card a cell becomes by its column's label and its text.
 */
import { expect, test } from 'vitest';
import { cardPart } from './cardPart';

// "8/8" needs its label for starting without a letter, "Oct 1, 2026" for starting like a date,
// "Teresita Villanueva" for the "by" in its label.
test.each([
  ['LRN', '108221180105', 'fact named'],
  ['Average', '8/8', 'fact named'],
  ['Date', 'Oct 1, 2026', 'fact named'],
  ['Transferred', 'Yes', 'fact named'],
  ['Term 3', 'Not yet final', 'fact named'],
  ['Entries', '909 12 assessments', 'fact named'],
  ['Created by', 'Teresita Villanueva', 'fact named'],
  ['Section', 'Grade 7 Rosal', 'fact'],
  ['Sex', 'Male', 'fact'],
  ['Employment status', '', 'fact'],
  ['E-mail', '-', 'nothing'],
  ['Include', '', 'select'],
  ['Action', 'View SF9', 'actions'],
])('on a card, %s "%s" is %s', (label, text, part) => {
  expect(cardPart(label, text)).toBe(part);
});
