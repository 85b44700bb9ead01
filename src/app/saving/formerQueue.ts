import { asBorrowingWrite } from '@/app/offline/borrowingLine';
import { lockWorkspace, readStoredWorkspace, writeStoredWorkspace } from '@/app/offline/workspace';
import { pageStorage, readJson, removeStorageSafely } from '@/app/storage';
import { placeOf, type Target, type WaitingRequest } from './edits';
import { outboxStore } from './outboxStore';

/** What earlier releases have queued says nothing of the edits in it. */
const lists = [
  { endpoint: /^\/tavrel\/attendance\/daily$/, list: 'records', cell: ['student_id'] },
  {
    endpoint: /^\/tavrel\/class-records\/\d+\/scores$/,
    list: 'scores',
    cell: ['student_id', 'grade_item_id'],
  },
];

export function withTarget(operation: WaitingRequest): WaitingRequest {
  const { endpoint, method, description, payload } = operation;
  const known = method === 'put' && lists.find((entry) => entry.endpoint.test(endpoint));
  if (!known) return operation;
  const { [known.list]: _edits, location: _position, ...body } = payload as Record<string, unknown>;
  const target: Target = { endpoint, body, list: known.list, cell: known.cell, description };
  return { ...operation, target, place: placeOf(target) };
}

const formerBorrowings = 'nimbra.inventory.offline-queue.v1';

function readFormerBorrowings(): WaitingRequest[] {
  const stored = readJson<WaitingRequest[]>(pageStorage('local'), formerBorrowings);
  return Array.isArray(stored) ? stored.map(asBorrowingWrite) : [];
}

/** Takes over the writes that earlier releases kept in the offline document, and releases and returns beside it. */
export async function takeFormerQueue(): Promise<WaitingRequest[]> {
  return lockWorkspace(async () => {
    const workspace = await readStoredWorkspace();
    const taken = [...workspace.operations.map(withTarget), ...readFormerBorrowings()];
    if (taken.length === 0) return [];
    await outboxStore.change(taken, []);
    if (workspace.operations.length > 0) await writeStoredWorkspace({ ...workspace, operations: [] });
    removeStorageSafely(pageStorage('local'), formerBorrowings);
    return taken;
  });
}
