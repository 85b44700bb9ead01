import { deviceRecords } from '@/app/offline/deviceRecords';
import type { OfflineOperation } from './offlineOperation';
import { withLockedWords } from './words';

const records = deviceRecords<OfflineOperation>('outbox');

let turn: Promise<unknown> = Promise.resolve();

export const outboxStore: typeof records = {
  list: () => records.list(),
  change(put, removed) {
    const before = turn;
    // What leaves at once after it was written must not be stored after it has left.
    const locked = Promise.all(put.map(withLockedWords)).then((writes) => before.then(() => writes));
    turn = locked.catch(() => undefined);
    return locked.then((writes) => records.change(writes, removed));
  },
};
