/*
 * Checks that shareContact matches a phone or an address across ways of writing it, and that
 * placeholder entries don't match even when both sides are equal.
 */
import { expect, it } from 'vitest';
import { shareContact } from './contacts.ts';

it.each([
  ['0917 555 0199', '+63 917-555-0199', true],
  ['0917 555 0199 / 0918 444 0288', '09184440288', true],
  ['0917 555 0199', '0917 555 0198', false],
  ['00000000000', '00000000000', false],
  ['09123456789', '09123456789', false],
  ['none', 'none', false],
  ['', null, false],
])('knows the number %s from %s', (one, other, same) => {
  expect(shareContact({ contact_number: one }, { contact_number: other })).toBe(same);
});

it('knows an e-mail address however it is written', () => {
  expect(shareContact({ email: 'Luz@example.com' }, { email: 'luz@example.com ' })).toBe(true);
  // Without an @ the text isn't an address, so equal placeholders don't count.
  expect(shareContact({ email: 'none' }, { email: 'none' })).toBe(false);
});
