/*
 * Sends one user's waiting inventory writes one at a time, in queue order, and takes each answered
 * one out of the queue. A failure is noted on its write and decides whether the pass goes on.
 * Calls made during a pass join it through the shared promise, so no write is sent by two passes
 * at once.
 */
import { announce } from '@/app/events';
import { getAuthToken, isUnauthorized } from '@/app/http/apiClient';
import { attempt } from './attempt';
import { changeInventoryQueue, inventoryTimeout, listInventoryQueue } from './inventoryQueue';
import { deviceIsOffline } from './retryable';

let running: Promise<number> | null = null;

async function sendWaiting(actorId: number, token: string): Promise<number> {
  const waiting = listInventoryQueue().filter(
    ({ actor_id, status }) => actor_id === actorId && status !== 'failed',
  );
  let processed = 0;
  for (const { id } of waiting) {
    // The list was taken before the first send, so each write is looked up again: it may have been
    // removed or changed while others were under way.
    const write = listInventoryQueue().find((known) => known.id === id);
    if (!write) continue;
    // Another token means the sign-in changed during the pass; the rest stays queued.
    if (getAuthToken() !== token || deviceIsOffline()) break;
    const answer = await attempt(write, { method: 'post', timeout: inventoryTimeout(write.endpoint) });
    if ('reply' in answer) {
      removeInventoryOperation(id);
      processed += 1;
      continue;
    }
    const { error, ...failure } = answer.failure;
    // An expired sign-in says nothing about the write, so it isn't counted as an attempt.
    if (isUnauthorized(error)) break;
    changeInventoryQueue((queue) =>
      queue.map((known) =>
        known.id === id ? { ...known, ...failure, attempts: known.attempts + 1 } : known,
      ),
    );
    // A write that stays pending must go before later ones, so the pass ends; a failed one lets
    // the next go out.
    if (failure.status === 'pending') break;
  }
  if (processed > 0) announce('nimbra:inventory-data-synced', { processed });
  return processed;
}

/** Sends the signed-in custodian's waiting releases and returns; a second call shares the first's result. */
export async function sendInventoryQueue(actorId: number): Promise<number> {
  const token = getAuthToken();
  if (deviceIsOffline() || !token) return 0;
  // Cleared after a rejection too, or each later call would get the old failure.
  running ??= sendWaiting(actorId, token).finally(() => {
    running = null;
  });
  return running;
}

export function removeInventoryOperation(id: string): void {
  changeInventoryQueue((queue) => queue.filter((known) => known.id !== id));
}

/**
 * This sends nothing itself: back at pending, the write is picked up by the next pass.
 */
export function retryInventoryOperation(id: string): void {
  changeInventoryQueue((queue) =>
    queue.map((known) =>
      known.id === id ? { ...known, status: 'pending', attempts: 0, last_error: '' } : known,
    ),
  );
}
