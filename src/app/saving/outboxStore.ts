import { isNativeShell } from '@/app/config/config';
import { browserWorkspaceStore } from '@/app/offline/browserStore';
import { createNumberedRecords } from '@/app/offline/numberedRecords';
import { workspaceStore } from '@/app/offline/workspaceStore';
import type { OutboxRecord } from './edits';

const prefix = 'outbox';

type Store = {
  list(): Promise<unknown[]>;
  change(put: readonly OutboxRecord[], removed: readonly string[]): Promise<void>;
};

/** Each record by itself, so that a key press writes little and no page writes over what another has written. */
const browserRecords: Store = {
  list: () => browserWorkspaceStore.list(`${prefix}:`),
  change: (put, removed) =>
    browserWorkspaceStore.change(
      put.map((record) => [`${prefix}:${record.id}`, record]),
      removed.map((id) => `${prefix}:${id}`),
    ),
};

export const outboxStore: Store = isNativeShell
  ? createNumberedRecords(workspaceStore, prefix)
  : browserRecords;
