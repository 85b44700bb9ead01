/*
 * Feeds a table of users to `displayName`, from nobody at all to an e-mail alone, and expects one
 * exact name for each, so the order of preference is fixed here.
 */
import { expect, test } from 'vitest';
import { displayName } from './displayName';

test.each([
  [null, 'Nimbra User'],
  [{}, 'Nimbra User'],
  [{ name: 'Reyna Bautista', full_name: 'R. Bautista' }, 'Reyna Bautista'],
  [{ name: '', full_name: 'R. Bautista' }, 'R. Bautista'],
  [{ firstname: 'Reyna', lastname: 'Bautista', email: 'r@b.ph' }, 'Reyna Bautista'],
  [
    { first_name: 'Reyna', middle_name: null, middlename: 'Mae', last_name: 'Bautista' },
    'Reyna Mae Bautista',
  ],
  [{ email: 'r@b.ph' }, 'r@b.ph'],
])('%j is called %s', (user, name) => {
  expect(displayName(user)).toBe(name);
});
