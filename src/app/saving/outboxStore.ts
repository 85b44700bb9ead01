import { deviceRecords } from '@/app/offline/deviceRecords';
import type { OfflineOperation } from './offlineOperation';
import { withLockedWords } from './words';

const records = deviceRecords<OfflineOperation>('outbox');

export const outboxStore: typeof records = {
  list: () => records.list(),
  change: async (put, removed) => records.change(await Promise.all(put.map(withLockedWords)), removed),
};
