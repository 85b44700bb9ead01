import { announce } from '@/app/events';
import type { OfflineOperation } from '@/app/saving/offlineOperation';
import type { AuthUser } from '@/app/session/types';
import { noteRemoval } from './dailyMarker';
import { withLock } from './locks';
import { workspaceStore } from './workspaceStore';

/** A server reply that a screen may show when the server can't be reached. */
export type OfflineSnapshot<T = unknown> = {
  actor_id: number;
  namespace: string;
  identity: string;
  cached_at: string;
  data: T;
};

export type OfflineIdentity = {
  user: AuthUser;
  cached_at: string;
  token_digest?: string;
  /** The user in each function in which this device has seen them, by its key. */
  functions?: Record<string, AuthUser>;
};

export type OfflineWorkspace = {
  operations: OfflineOperation[];
  /** By snapshot key. The data stands in a record of its own; documents of earlier builds hold it here. */
  snapshots: Record<string, Omit<OfflineSnapshot, 'data'> & { data?: unknown }>;
  /** The last user who signed in on this device. */
  identity?: OfflineIdentity;
};

const documentName = 'school-records-offline-v1';

/** Every change runs under this one lock, in all tabs, so nobody writes over what another has just written. */
export function lockWorkspace<T>(task: () => Promise<T>): Promise<T> {
  return withLock(documentName, task);
}

/** Fails when the store can't be read, so that nothing is saved over what it may hold. */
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
  announce('nimbra:tavrel-offline-changed');
}

/** The name of the record that holds one snapshot's data. */
export function snapshotRecord(key: string): string {
  return `${documentName}:${key}`;
}

/** Whether a record is a copy of what the server has. */
export const isCopy = (name: string) => name.startsWith(documentName);

/**
 * Takes every snapshot and the identity off the device; only the person for whom `stays` holds keeps theirs. Unsent
 * writes stay until the server has them.
 */
export async function wipeOfflineWorkspace(
  stays: (identity: OfflineIdentity) => boolean = () => false,
): Promise<boolean> {
  try {
    await lockWorkspace(async () => {
      const { identity, operations, snapshots } = await readStoredWorkspace();
      const staying = identity && stays(identity) ? identity : undefined;
      const left: OfflineWorkspace = { operations, snapshots: {}, identity: staying };
      const leaving: string[] = [];
      for (const [key, entry] of Object.entries(snapshots)) {
        if (entry.actor_id === staying?.user.id) left.snapshots[key] = entry;
        else leaving.push(snapshotRecord(key));
      }
      await workspaceStore.removeAll(leaving);
      if (!staying) noteRemoval();
      if (staying || operations.length > 0) return writeStoredWorkspace(left);
      await workspaceStore.remove(documentName);
      announce('nimbra:tavrel-offline-changed');
    });
    return true;
  } catch {
    return false;
  }
}
