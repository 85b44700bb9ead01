/*
 * Feeds syncVerdict summaries with keys left out and checks share and heading: one synchronized of
 * three gives 33.3, and an empty summary gives 100.
 */
import { expect, test } from 'vitest';
import { syncVerdict } from './verdict';

test.each([
  [{}, '100.0', 'No offline changes waiting'],
  [{ synchronized: 4 }, '100.0', 'All offline changes synchronized'],
  [{ synchronized: 3, failed: 1 }, '75.0', 'Synchronization needs attention'],
  [{ synchronized: 1, pending: 1, conflicting: 1 }, '33.3', 'Synchronization needs attention'],
])('%j: %s %%, “%s”', (summary, share, heading) => {
  const verdict = syncVerdict(summary);
  expect([verdict.share.toFixed(1), verdict.heading]).toEqual([share, heading]);
});
