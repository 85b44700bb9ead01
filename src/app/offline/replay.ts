/*
 * Sends one user's stored writes to the server and tells how many arrived and how many are left. A
 * call joins the run that is going on for that user or starts one under a named lock. The run
 * picks the writes that may go and hands them to `sendInOrder`, whose callbacks take each
 * delivered write off the queue or record its failure.
 */
import { announce } from '@/app/events';
import { getAuthToken } from '@/app/http/apiClient';
import { withFreeLock } from './locks';
import { listOfflineOperations, removeOfflineOperation, updateOfflineOperation } from './operations';
import { deviceIsOffline } from './retryable';
import { sendInOrder } from './sendInOrder';
import type { OfflineOperation } from './types';
import { dropWorkspaceCopy, loadOfflineWorkspace, offlineStoreAvailable } from './workspace';

type ReplayResult = { processed: number; pending: number };

const attendanceWrites = [
  '/tavrel/attendance/daily',
  '/tavrel/attendance/day-pattern',
  '/tavrel/attendance/self/requests',
];

/** A write refused for its class period gets one more try with the header that lets the server match the schedule. */
function shouldSend(operation: OfflineOperation): boolean {
  if (operation.status !== 'failed') return true;
  // A daily attendance write refused with "No Scheduled class." matches `schedul` in either case
  // and goes again. `sendInOrder` puts the reconcile header on each request, so a refusal there
  // uses up the extra try.
  return (
    attendanceWrites.includes(operation.endpoint) &&
    !operation.schedule_reconciliation_attempted &&
    /schedul|subject period|class period/i.test(operation.last_error)
  );
}

async function sendWaiting(actorId: number, token: string): Promise<number> {
  // Another tab may have sent some a moment ago.
  dropWorkspaceCopy();
  const { operations } = await loadOfflineWorkspace();
  const waiting = operations.filter((operation) => operation.actor_id === actorId && shouldSend(operation));
  return sendInOrder(waiting, token, {
    request: ({ method }) => ({ method }),
    find: async (id) => (await loadOfflineWorkspace()).operations.find((known) => known.id === id),
    sent: ({ id }) => removeOfflineOperation(actorId, id),
    failed: ({ id, endpoint }, failure) =>
      updateOfflineOperation(actorId, id, ({ attempts }) => ({
        ...failure,
        attempts: attempts + 1,
        ...(attendanceWrites.includes(endpoint) && { schedule_reconciliation_attempted: true }),
      })),
  });
}

const runs = new Map<number, Promise<ReplayResult>>();

async function run(actorId: number, token: string): Promise<ReplayResult> {
  const lock = `school-records-replay:${actorId}`;
  const processed = await withFreeLock(lock, () => sendWaiting(actorId, token), 0);
  if (processed > 0) announce('nimbra:tavrel-data-synced', { processed });
  return { processed, pending: (await listOfflineOperations(actorId)).length };
}

/** Sends the signed-in user's waiting writes. One run at a time in all tabs; a second call shares the first's result. */
export async function replayOfflineQueue(actorId: number | undefined): Promise<ReplayResult> {
  const actor = Number(actorId ?? 0);
  const running = runs.get(actor);
  if (running) return running;
  // Read once, so that `sendInOrder` can compare it before each write and stop when another
  // sign-in has replaced it.
  const token = getAuthToken();
  // A missing user id has become 0 and ends here too, with nothing sent.
  if (!offlineStoreAvailable || !actor || deviceIsOffline() || !token) {
    return { processed: 0, pending: (await listOfflineOperations(actor)).length };
  }
  // Nothing is awaited between the lookup in `runs` and the entry below, so two calls in a row
  // can't both start a run. The entry goes when the run settles, even by an error, and the next
  // call starts afresh.
  const started = run(actor, token).finally(() => runs.delete(actor));
  runs.set(actor, started);
  return started;
}
