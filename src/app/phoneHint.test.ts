/*
 * Checks that ten digits after 09 and an e-mail address get a hint, while an empty field, other
 * formats and two numbers together get none.
 */
import { expect, test } from 'vitest';
import { phoneHint } from './phoneHint';

test.each([
  ['0917 123 456', /11 digits/],
  ['ana@example.com', /e-mail/],
])('the phone number %s has a slip', (number, hint) => {
  expect(phoneHint(number)).toMatch(hint);
});

test.each([null, '', '0917 123 4567', '+63 917 123 4567', '(044) 791 2345', '0917-123-4567 / 0918-765-4321'])(
  'of the phone number %s there is nothing to say',
  (number) => {
    expect(phoneHint(number)).toBeUndefined();
  },
);
