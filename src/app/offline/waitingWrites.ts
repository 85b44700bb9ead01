/*
 * Joins the school-record writes and the borrowing writes, which live in separate queues, into one
 * list, and routes removal and retry back to the queue that holds the write.
 */
import { listWaiting, removeWaiting, retryWaiting } from '@/app/saving/waitingList';
import { listInventoryQueue } from './inventoryQueue';
import { removeInventoryOperation, retryInventoryOperation } from './inventorySender';
import type { QueuedWrite } from './types';

/** Everything of one user that still waits on this device, school records first, each kind oldest first. */
export function listWaitingWrites(actorId: number): QueuedWrite[] {
  const borrowings = listInventoryQueue().filter(({ actor_id }) => actor_id === actorId);
  return [...listWaiting(actorId), ...borrowings];
}

/**
 * The endpoint alone decides the queue: '/tavrel/attendance/daily' lacks the prefix and so goes to
 * the school records' functions.
 */
const isBorrowing = ({ endpoint }: QueuedWrite) => endpoint.startsWith('/borrowing/');

export async function removeWaitingWrite(write: QueuedWrite): Promise<void> {
  if (isBorrowing(write)) removeInventoryOperation(write.id);
  else await removeWaiting(write.actor_id, write.id);
}

export async function retryWaitingWrite(write: QueuedWrite): Promise<void> {
  if (isBorrowing(write)) retryInventoryOperation(write.id);
  else await retryWaiting(write.actor_id, write.id);
}
