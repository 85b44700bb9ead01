import { ShownError } from '@/app/http/reply';
import { buildQueuedWrite, type WriteRequest } from './queuedWrite';
import type { OfflineOperation } from './types';
import { changeOfflineWorkspace, loadOfflineWorkspace } from './workspace';

const operationLimit = 1000;
const methods = ['post', 'put', 'delete'] as const;
const endpoints = ['/tavrel/attendance/', '/tavrel/class-records/'];

export type OperationRequest = WriteRequest & { method?: string };

export function buildOfflineOperation({ method = 'post', ...request }: OperationRequest): OfflineOperation {
  const approved = methods.find((known) => known === method.toLowerCase());
  if (!approved || !endpoints.some((start) => request.endpoint.startsWith(start))) {
    throw new ShownError('This action is not approved for offline synchronization.');
  }
  return { ...buildQueuedWrite(request), method: approved };
}

const queueFull =
  'Offline storage is full. Reconnect before recording more attendance or class-record changes.';
const deviceFailed =
  'This device could not keep the change. Free some space on it, or reconnect, and save again.';

/** Refuses a write that no longer fits: those that already wait are never given up for it. One write stands once. */
export async function appendOfflineOperation(operation: OfflineOperation): Promise<OfflineOperation> {
  try {
    await changeOfflineWorkspace(({ operations }) => {
      if (operations.some(({ id }) => id === operation.id)) return;
      if (operations.length >= operationLimit) throw new ShownError(queueFull);
      operations.push(operation);
    });
  } catch (failure) {
    throw failure instanceof ShownError ? failure : new ShownError(deviceFailed, { cause: failure });
  }
  // Asks the browser not to clear unsent work when the disk fills up. It may refuse; the work is stored either way.
  void globalThis.navigator?.storage?.persist?.().catch(() => false);
  return operation;
}

/** One user's waiting writes in the order in which they were kept, which no change of the clock can turn around. */
export async function listOfflineOperations(actorId: number): Promise<OfflineOperation[]> {
  const { operations } = await loadOfflineWorkspace();
  return operations.filter(({ actor_id }) => Number(actor_id) === Number(actorId));
}

/** Changes one waiting write; a write that has meanwhile left the queue stays gone. */
export function updateOfflineOperation(
  actorId: number,
  id: string,
  change: (operation: OfflineOperation) => Partial<OfflineOperation>,
): Promise<void> {
  return changeOfflineWorkspace(({ operations }) => {
    const operation = operations.find((known) => known.id === id && known.actor_id === Number(actorId));
    if (operation) Object.assign(operation, change(operation));
  });
}

export function removeOfflineOperation(actorId: number, id: string): Promise<void> {
  return changeOfflineWorkspace((workspace) => {
    workspace.operations = workspace.operations.filter(
      (operation) => operation.id !== id || operation.actor_id !== Number(actorId),
    );
  });
}

export function retryOfflineOperation(actorId: number, id: string): Promise<void> {
  return updateOfflineOperation(actorId, id, () => ({ status: 'pending', attempts: 0, last_error: '' }));
}
