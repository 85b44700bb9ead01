/*
 * Turns writes stored in older shapes into the operations that the outbox works with.
 * takeFormerQueue moves whole queues into the outbox store, and withTarget tells it which edits a
 * write holds. withPayload instead converts one record at a time, as the outbox reads it from its
 * store or hears of it from another tab.
 */
import { asBorrowingWrite } from '@/app/offline/borrowingLine';
import { lockWorkspace, readStoredWorkspace, writeStoredWorkspace } from '@/app/offline/workspace';
import { pageStorage, readJson, removeStorageSafely } from '@/app/storage';
import { type Entry, placeOf, type Target } from './edits';
import { type OfflineOperation, untried } from './offlineOperation';
import { outboxStore } from './outboxStore';

/** What earlier releases have queued says nothing of the edits in it. */
const lists = [
  { endpoint: /\/attendance\/daily$/, list: 'records', cell: ['student_id'] },
  { endpoint: /\/class-records\/\d+\/scores$/, list: 'scores', cell: ['student_id', 'grade_item_id'] },
];

export function withTarget(operation: OfflineOperation): OfflineOperation {
  const { endpoint, method, description, payload } = operation;
  const known = method === 'put' && lists.find((entry) => entry.endpoint.test(endpoint));
  if (!known) return operation;
  // The position stays in the payload but out of the body, since placeOf builds the place from the
  // body: two writes for the same day from different positions must still share one place.
  const { [known.list]: _edits, location: _position, ...body } = payload as Record<string, unknown>;
  const target: Target = { endpoint, body, list: known.list, cell: known.cell, description };
  return { ...operation, target, place: placeOf(target) };
}

type FormerEdit = OfflineOperation & { target: Target; entry?: Entry; half?: boolean; with?: object };

/** The release before this one has kept edits without the request that carries them. */
export function withPayload(stored: unknown): OfflineOperation {
  const { entry, half, with: extra, ...operation } = stored as FormerEdit;
  // A record without an entry has its request already. Otherwise the single edit becomes a list of
  // one: under `records`, entry `e` gives `records: [e]`, and `half` decides whether it may go out
  // yet.
  if (!entry) return operation;
  const { endpoint, description, body, list } = operation.target;
  const payload = { ...body, ...extra, [list]: [entry] };
  const open = half ? 'half' : 'whole';
  return { ...operation, ...untried, method: 'put', endpoint, description, payload, open };
}

const formerBorrowings = 'nimbra.inventory.offline-queue.v1';

/** Takes over the writes that earlier releases kept in the offline document, and releases and returns beside it. */
export async function takeFormerQueue(): Promise<OfflineOperation[]> {
  return lockWorkspace(async () => {
    const { operations, ...workspace } = await readStoredWorkspace();
    const borrowings = readJson<OfflineOperation[]>(pageStorage('local'), formerBorrowings);
    const taken = operations.map(withTarget);
    if (Array.isArray(borrowings)) taken.push(...borrowings.map(asBorrowingWrite));
    if (taken.length === 0) return [];
    // The outbox must have the writes before the old copies go: if this fails, both old queues are
    // still there for the next call.
    await outboxStore.change(taken, []);
    if (operations.length > 0) await writeStoredWorkspace({ ...workspace, operations: [] });
    removeStorageSafely(pageStorage('local'), formerBorrowings);
    return taken;
  });
}
