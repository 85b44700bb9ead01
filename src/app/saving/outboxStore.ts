import { isNativeShell } from '@/app/config/config';
import { browserWorkspaceStore } from '@/app/offline/browserStore';
import { createNumberedRecords } from '@/app/offline/numberedRecords';
import { secureStore } from '@/app/offline/workspaceStore';
import type { OfflineOperation } from './offlineOperation';

const prefix = 'outbox';

/** Each record by itself, so that a key press writes little and no page writes over what another has written. */
export const outboxStore = isNativeShell
  ? createNumberedRecords(secureStore, prefix)
  : {
      list: () => browserWorkspaceStore.list(`${prefix}:`),
      change: (put: readonly OfflineOperation[], removed: readonly string[]) =>
        browserWorkspaceStore.change(
          put.map((record) => [`${prefix}:${record.id}`, record]),
          removed.map((id) => `${prefix}:${id}`),
        ),
    };
