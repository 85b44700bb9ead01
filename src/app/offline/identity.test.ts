/*
 * Checks which functions `functionsSeen` keeps when the current user is merged with an earlier
 * record. A function stays if it was seen for the same user id and is still among the account's
 * work modes.
 */
import { expect, test } from 'vitest';
import { functionsSeen } from './identity';

const modesOf = (...keys: string[]) => keys.map((key) => ({ key, label: key }));
/**
 * Without `held` the account has no work modes, so even the current entry is filtered out.
 */
const asOf = (active_work_mode: string | null, ...held: string[]) => ({
  id: 5,
  active_work_mode,
  work_modes: modesOf(...held),
});
const seen = (id: number, ...keys: string[]) => ({
  user: { id },
  cached_at: '2026-10-05T01:05:00.000Z',
  functions: Object.fromEntries(keys.map((key) => [key, { id, active_work_mode: key }])),
});

test.each([
  ['the first one', asOf('adviser', 'adviser', 'librarian'), undefined, ['adviser']],
  ['one more', asOf('librarian', 'adviser', 'librarian'), seen(5, 'adviser'), ['adviser', 'librarian']],
  ['none that was taken away', asOf('librarian', 'librarian', 'nurse'), seen(5, 'adviser'), ['librarian']],
  ['none once the account no longer switches', asOf(null), seen(5, 'adviser', 'librarian'), []],
  ['none of somebody else', asOf('librarian', 'adviser', 'librarian'), seen(6, 'adviser'), ['librarian']],
])('a device has of the functions that it has seen: %s', (_what, user, former, kept) => {
  // Sorted, since the order in which functions were seen doesn't matter.
  expect(Object.keys(functionsSeen(user, former)).sort()).toEqual(kept);
});
