import type { OfflineOperation } from '@/app/offline/types';
import { lockWorkspace, readStoredWorkspace, writeStoredWorkspace } from '@/app/offline/workspace';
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

export function withTarget(operation: OfflineOperation): WaitingRequest {
  const { endpoint, method, description, payload } = operation;
  const known = method === 'put' && lists.find((entry) => entry.endpoint.test(endpoint));
  if (!known) return operation;
  const { [known.list]: _edits, location: _position, ...body } = payload as Record<string, unknown>;
  const target: Target = { endpoint, body, list: known.list, cell: known.cell, description };
  return { ...operation, target, place: placeOf(target) };
}

/** Takes over the writes that earlier releases kept in the offline document. */
export async function takeFormerQueue(): Promise<WaitingRequest[]> {
  return lockWorkspace(async () => {
    const workspace = await readStoredWorkspace();
    if (workspace.operations.length === 0) return [];
    const taken = workspace.operations.map(withTarget);
    await outboxStore.change(taken, []);
    await writeStoredWorkspace({ ...workspace, operations: [] });
    return taken;
  });
}
