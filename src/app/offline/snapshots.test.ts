import { expect, test } from 'vitest';
import { overflowingSnapshots } from './snapshots';

test('a full day of rosters pushes out the oldest ones, never what the screens open with', () => {
  const entry = (actor_id: number, namespace: string, minute: number) => ({
    actor_id,
    namespace,
    identity: `${minute}`,
    cached_at: new Date(Date.UTC(2026, 0, 12, 0, minute)).toISOString(),
  });
  const afterClockWasSetBack = entry(5, 'attendance', 0);
  const snapshots = {
    'others-context': entry(6, 'context', 0),
    context: entry(5, 'context', 1),
    bootstrap: entry(5, 'bootstrap', 2),
    ...Object.fromEntries([3, 4, 5].map((minute) => [`roster-${minute}`, entry(5, 'attendance', minute)])),
    'roster-6': afterClockWasSetBack,
  };
  expect(overflowingSnapshots(snapshots, 5, 5)).toEqual(['roster-3', 'others-context']);
  expect(overflowingSnapshots(snapshots, 5, 180)).toEqual([]);
});
