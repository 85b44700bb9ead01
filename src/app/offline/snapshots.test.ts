/*
 * Checks which stored copies give way when there are too many, and under which names a class kept
 * on the device is found again. The stores behind `saveSnapshot` and `readSnapshot` are replaced
 * by one map, which isn't cleared between tests; the last two tests therefore use different school
 * years, 9 and 10.
 */
import { expect, test, vi } from 'vitest';
import { setAuthToken } from '@/app/http/apiClient';
import { clearWorkMode, setWorkMode } from '@/app/http/workMode';
import { attendanceIdentity } from './snapshotIdentity';
import { overflowingSnapshots, readSnapshot, saveSnapshot } from './snapshots';

/**
 * Vitest moves `vi.mock` above the imports, so the map that its factory uses has to be hoisted as
 * well.
 */
const records = vi.hoisted(() => new Map<string, unknown>());
vi.mock('./workspaceStore', () => ({
  workspaceStore: {
    get: async (name: string) => records.get(name) ?? null,
    set: async (name: string, value: unknown) => void records.set(name, value),
    remove: async (name: string) => void records.delete(name),
  },
}));

test('a full day of rosters pushes out the oldest ones, never what the screens open with', () => {
  const entry = (actor_id: number, namespace: string, minute: number) => ({
    actor_id,
    namespace,
    identity: `${minute}`,
    cached_at: new Date(Date.UTC(2026, 0, 12, 0, minute)).toISOString(),
  });
  // It bears the time of minute 0, before that of the other rosters, though it is added last.
  const afterClockWasSetBack = entry(5, 'attendance', 0);
  const snapshots = {
    'others-context': entry(6, 'context', 0),
    context: entry(5, 'context', 1),
    bootstrap: entry(5, 'bootstrap', 2),
    ...Object.fromEntries([3, 4, 5].map((minute) => [`roster-${minute}`, entry(5, 'attendance', minute)])),
    'roster-6': afterClockWasSetBack,
  };
  // Seven copies against a limit of five: two must go. These are the roster added first and the
  // copy of user 6, while `roster-6` stays in spite of its old time.
  expect(overflowingSnapshots(snapshots, 5, 5)).toEqual(['roster-3', 'others-context']);
  expect(overflowingSnapshots(snapshots, 5, 180)).toEqual([]);
});

test('a class that was kept for the adviser opens for the adviser only, also from the build before', async () => {
  const openIn = async (active_work_mode: string) => {
    setWorkMode(active_work_mode);
    const context = { school: { id: 1 }, school_year: { id: 9 }, active_work_mode };
    return (await readSnapshot('attendance', 5, attendanceIdentity(context, 3, '2026-10-06')))?.data;
  };
  vi.stubGlobal('window', new EventTarget());
  setAuthToken('token-5');
  // The attendance name below has no work mode in it. This bootstrap copy of the same school and
  // year tells that it was kept for the adviser.
  await saveSnapshot('bootstrap', 5, '1:9', { context: { active_work_mode: 'adviser' } });
  await saveSnapshot('attendance', 5, '1:9:3:2026-10-06', 'kept before the update');
  expect(await openIn('parent')).toBeUndefined();
  expect(await openIn('adviser')).toBe('kept before the update');
  await saveSnapshot('attendance', 5, '1:9:adviser:3:2026-10-06', 'kept since');
  expect(await openIn('parent')).toBeUndefined();
  expect(await openIn('adviser')).toBe('kept since');
  clearWorkMode();
});

test('a class that was kept before the account began to switch still opens', async () => {
  vi.stubGlobal('window', new EventTarget());
  setAuthToken('token-5');
  // `copyIdentity` writes `default` where no work mode is active, so this is the name from before
  // the switch.
  await saveSnapshot('attendance', 5, '1:10:default:3:2026-10-06', 'kept before');
  setWorkMode('class_adviser');
  const identity = '1:10:class_adviser:3:2026-10-06';
  expect((await readSnapshot('attendance', 5, identity))?.data).toBe('kept before');
  await saveSnapshot('attendance', 5, identity, 'kept since');
  // Both copies are now stored, and the one under the present work mode wins over the `default`
  // one.
  expect((await readSnapshot('attendance', 5, identity))?.data).toBe('kept since');
  clearWorkMode();
});
