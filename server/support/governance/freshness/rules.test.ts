/*
 * Pins the states that classify can give, above all at their edges, by changing at most two fields
 * of a fresh source.
 */
import { expect, test } from 'vitest';
import { classify } from './rules.ts';

/**
 * With a window of 30, the warning begins at 24 days; of 10 records, 5 may be unverified.
 */
const fresh = { isPresentYear: true, records: 10, unverified: 0, days: 3, window: 30, isOfFormerTerm: false };

test.each([
  [{}, 'current'],
  [{ days: 24 }, 'approaching_expiration'],
  [{ days: 30 }, 'approaching_expiration'],
  [{ days: 31 }, 'stale'],
  [{ isOfFormerTerm: true }, 'previous_term'],
  [{ unverified: 5 }, 'current'],
  [{ unverified: 6 }, 'awaiting_verification'],
  [{ records: 0, days: null }, 'awaiting_verification'],
  [{ isPresentYear: false, days: 400 }, 'previous_school_year'],
])('a source with %j is %s', (changed, state) => {
  expect(classify({ ...fresh, ...changed }).state).toBe(state);
});
