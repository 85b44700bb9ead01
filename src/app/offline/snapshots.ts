import { nowIso } from '@/app/dates/clock';
import { getAuthToken } from '@/app/http/apiClient';
import { getWorkMode } from '@/app/http/workMode';
import { earlierIdentity, identityBeforeSwitching } from './earlierCopies';
import {
  lockWorkspace,
  type OfflineSnapshot,
  type OfflineWorkspace,
  readStoredWorkspace,
  snapshotRecord,
  writeStoredWorkspace,
} from './workspace';
import { workspaceStore } from './workspaceStore';

const snapshotLimit = 180;

/** What the screens open with when there is no connection: nothing that is merely newer pushes these out. */
const lasting = ['bootstrap', 'context', 'biometric-reference'];

type ActorId = number | string | null | undefined;

function snapshotKey(actorId: ActorId, namespace: string, identity: string): string {
  return `${Number(actorId)}:${namespace}:${identity}`;
}

/**
 * The keys beyond `room`, where this user's lasting snapshots come first and then those kept last. These stand at the
 * end: times tell less, since a clock may have been set back.
 */
export function overflowingSnapshots(
  snapshots: OfflineWorkspace['snapshots'],
  actorId: number,
  room: number,
): string[] {
  const isLasting = (key: string) =>
    snapshots[key]?.actor_id === actorId && lasting.includes(snapshots[key].namespace);
  return Object.keys(snapshots)
    .reverse()
    .sort((a, b) => Number(isLasting(b)) - Number(isLasting(a)))
    .slice(room);
}

/**
 * Keeps a reply for offline reading; false when the device couldn't. The data stands in a record of its own beside
 * the document, so that a full school day of replies isn't rewritten with every mark. The document names a record
 * from before it is written until after it is removed: none can be left behind unnoticed.
 */
export async function saveSnapshot(
  namespace: string,
  actorId: ActorId,
  identity: string,
  data: unknown,
): Promise<boolean> {
  if (!actorId || !namespace || !identity) return false;
  const key = snapshotKey(actorId, namespace, identity);
  const actor = Number(actorId);
  try {
    return await lockWorkspace(async () => {
      // A reply that arrives after the sign-out would stay on the device.
      if (!getAuthToken()) return false;
      const workspace = await readStoredWorkspace();
      const { [key]: _replaced, ...snapshots } = workspace.snapshots;
      for (const old of overflowingSnapshots(snapshots, actor, snapshotLimit - 1)) {
        await workspaceStore.remove(snapshotRecord(old));
        delete snapshots[old];
      }
      const entry = { actor_id: actor, namespace, identity, cached_at: nowIso() };
      await writeStoredWorkspace({ ...workspace, snapshots: { ...snapshots, [key]: entry } });
      await workspaceStore.set(snapshotRecord(key), { ...entry, data });
      return true;
    });
  } catch {
    return false;
  }
}

async function readEntry<T>(
  snapshots: OfflineWorkspace['snapshots'],
  key: string,
): Promise<OfflineSnapshot<T> | null> {
  const entry = snapshots[key];
  if (!entry) return null;
  if ('data' in entry) return entry as OfflineSnapshot<T>;
  return (await workspaceStore.get(snapshotRecord(key))) as OfflineSnapshot<T> | null;
}

/** A copy of the build before opens in the work mode for which that build had prepared the device. */
async function readEarlier<T>(
  snapshots: OfflineWorkspace['snapshots'],
  actorId: ActorId,
  namespace: string,
  identity: string,
): Promise<OfflineSnapshot<T> | null> {
  const earlier = earlierIdentity(identity, getWorkMode());
  const key = earlier && snapshotKey(actorId, namespace, earlier.identity);
  if (!key || !snapshots[key]) return null;
  type Opening = { context?: { active_work_mode?: string | null } };
  const opening = await readEntry<Opening>(snapshots, snapshotKey(actorId, 'bootstrap', earlier.scope));
  const preparedFor = opening && (opening.data.context?.active_work_mode ?? '');
  return preparedFor === getWorkMode() ? readEntry<T>(snapshots, key) : null;
}

/** The names of what this user's copies are of, each after its namespace. */
export async function listSnapshots(actorId: number): Promise<Set<string>> {
  const kept = Object.values((await readStoredWorkspace()).snapshots);
  const own = kept.filter(({ actor_id }) => actor_id === actorId);
  return new Set(own.map(({ namespace, identity }) => `${namespace}:${identity}`));
}

/** The kept reply, however old: the reader shows its `cached_at`. */
export async function readSnapshot<T = unknown>(
  namespace: string,
  actorId: ActorId,
  identity: string,
): Promise<OfflineSnapshot<T> | null> {
  if (!actorId) return null;
  try {
    const { snapshots } = await readStoredWorkspace();
    for (const name of [identity, identityBeforeSwitching(identity, getWorkMode())]) {
      const kept = name && (await readEntry<T>(snapshots, snapshotKey(actorId, namespace, name)));
      if (kept) return kept;
    }
    return await readEarlier<T>(snapshots, actorId, namespace, identity);
  } catch {
    return null;
  }
}
