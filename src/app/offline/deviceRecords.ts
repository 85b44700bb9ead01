import { isNativeShell } from '@/app/config/config';
import { browserWorkspaceStore } from './browserStore';
import { createNumberedRecords } from './numberedRecords';
import { secureStore } from './workspaceStore';

/** Encrypted records of one kind, each by itself: a key press writes little, and no page writes over what another has written. */
export const deviceRecords = <Kept extends { id: string }>(prefix: string) =>
  isNativeShell
    ? createNumberedRecords(secureStore, prefix)
    : {
        list: () => browserWorkspaceStore.list(`${prefix}:`),
        change: (put: readonly Kept[], removed: readonly string[]) =>
          browserWorkspaceStore.change(
            put.map((record) => [`${prefix}:${record.id}`, record]),
            removed.map((id) => `${prefix}:${id}`),
          ),
      };
