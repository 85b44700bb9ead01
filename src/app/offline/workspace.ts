import { isNativeShell } from '@/app/config/config';
import { announce } from '@/app/events';
import { forgetDownloads } from './dailyMarker';
import { withLock } from './locks';
import type { OfflineIdentity, OfflineWorkspace } from './types';
import { offlineStoreAvailable, workspaceStore } from './workspaceStore';

export { offlineStoreAvailable };

const documentName = 'school-records-offline-v1';

/** Spares the store while nobody changes anything. Only reads use it; a change always starts from the store. */
let copy: OfflineWorkspace | null = null;

const otherTabs = isNativeShell || !offlineStoreAvailable ? null : new BroadcastChannel(documentName);
if (otherTabs) otherTabs.onmessage = onChanged;

function onChanged(): void {
  copy = null;
  announce('nimbra:tavrel-offline-changed');
}

function announceChange(): void {
  onChanged();
  otherTabs?.postMessage('changed');
}

/** Every access runs under this one lock, in all tabs, so nobody writes over what another has just written. */
export function lockWorkspace<T>(task: () => Promise<T>): Promise<T> {
  return withLock(documentName, task);
}

/** Only under the lock. Fails when the store can't be read, so that nothing is saved over what it may hold. */
export async function readStoredWorkspace(): Promise<OfflineWorkspace> {
  const stored = (await workspaceStore.get(documentName)) as Partial<OfflineWorkspace> | null;
  const { operations, snapshots } = stored ?? {};
  return {
    ...stored,
    operations: Array.isArray(operations) ? operations : [],
    snapshots: snapshots && typeof snapshots === 'object' ? snapshots : {},
  };
}

/** Only under the lock. */
export async function writeStoredWorkspace(workspace: OfflineWorkspace): Promise<void> {
  await workspaceStore.set(documentName, workspace);
  announceChange();
}

/** The name of the record that holds one snapshot's data. */
export function snapshotRecord(key: string): string {
  return `${documentName}:${key}`;
}

/** A copy of the stored document, free to be changed by its caller. */
export async function loadOfflineWorkspace(): Promise<OfflineWorkspace> {
  if (!offlineStoreAvailable) return { operations: [], snapshots: {} };
  // A page that is being closed has no time for the lock.
  if (copy) return structuredClone(copy);
  return lockWorkspace(async () => {
    copy ??= await readStoredWorkspace();
    return structuredClone(copy);
  });
}

/** Applies one change to the stored document and answers what the change answered. */
export function changeOfflineWorkspace<T>(change: (workspace: OfflineWorkspace) => T): Promise<T> {
  return lockWorkspace(async () => {
    const workspace = await readStoredWorkspace();
    const answer = change(workspace);
    await writeStoredWorkspace(workspace);
    return answer;
  });
}

/** Forgets what this page remembers; the stored document stays. */
export function dropWorkspaceCopy(): void {
  copy = null;
}

/**
 * Takes every snapshot and the identity off the device; only the person for whom `stays` holds keeps theirs. Unsent
 * writes stay until the server has them.
 */
export async function wipeOfflineWorkspace(
  stays: (identity: OfflineIdentity) => boolean = () => false,
): Promise<boolean> {
  dropWorkspaceCopy();
  if (!offlineStoreAvailable) return false;
  try {
    await lockWorkspace(async () => {
      const { identity, operations, snapshots } = await readStoredWorkspace();
      const staying = identity && stays(identity) ? identity : undefined;
      const left: OfflineWorkspace = { operations, snapshots: {}, identity: staying };
      for (const [key, entry] of Object.entries(snapshots)) {
        if (entry.actor_id === staying?.user.id) left.snapshots[key] = entry;
        else await workspaceStore.remove(snapshotRecord(key));
      }
      if (!staying) forgetDownloads();
      if (staying || operations.length > 0) return writeStoredWorkspace(left);
      await workspaceStore.remove(documentName);
      announceChange();
    });
    return true;
  } catch {
    return false;
  }
}
