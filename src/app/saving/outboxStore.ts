import { inOrder } from '@/app/inOrder';
import { deviceRecords } from '@/app/offline/deviceRecords';
import type { OfflineOperation } from './offlineOperation';
import { withLockedWords } from './words';

const records = deviceRecords<OfflineOperation>('outbox');

const locked = inOrder();

export const outboxStore: typeof records = {
  list: () => records.list(),
  // What leaves at once after it was written must not be stored after it has left.
  change: (put, removed) =>
    locked(Promise.all(put.map(withLockedWords))).then((writes) => records.change(writes, removed)),
};
