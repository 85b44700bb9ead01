import { now } from '@/app/dates/clock';
import { groupedBy } from '@/app/groupedBy';
import { isOpen } from './edits';
import { isForFutureDay } from './futureDay';
import { combined } from './nextWrite';
import { type OfflineOperation, placeOfWrite, untried } from './offlineOperation';
import { changeOutbox, outboxOf } from './outbox';
import { serverIsReached } from './reached';

/** What the user sees as one write: all edits of a place, as they will leave in one, or a single act. */
const writeOf = (operation: OfflineOperation) => (operation.target ? placeOfWrite(operation) : operation.id);

const isHalf = ({ open }: OfflineOperation) => open === 'half';

function asOneWrite(operations: readonly OfflineOperation[]): OfflineOperation {
  const tried = operations.findLast((operation) => !isOpen(operation));
  const last = (operations.findLast(isOpen) ?? tried) as OfflineOperation;
  const { target } = last;
  if (!target || (last === tried && operations.length === 1)) return last;
  const { id, status, attempts, last_error, last_code } = tried ?? last;
  const write = { ...combined(operations, { ...last, target }), id, status, attempts, last_error, last_code };
  return operations.every(isHalf) ? { ...write, open: 'half' } : write;
}

/** One user's waiting writes, oldest first. What is half done in a form waits for the user, not for the server. */
export function listWaiting(actorId: number): OfflineOperation[] {
  const due = outboxOf(actorId).filter((operation) => !isHalf(operation) || !operation.target?.form);
  return [...groupedBy(due, writeOf).values()].map(asOneWrite);
}

/** About to leave, as every edit is for a few seconds: no reason to speak of waiting. */
export function isOnItsWay({ status, attempts, created_at }: OfflineOperation): boolean {
  const age = now().getTime() - Date.parse(created_at);
  return status === 'pending' && attempts === 0 && serverIsReached() && age < 20_000;
}

function besides(actorId: number, id: string): OfflineOperation[] {
  const operations = outboxOf(actorId);
  const known = operations.find((operation) => operation.id === id);
  return operations.filter((operation) => known && writeOf(operation) === writeOf(known));
}

/** Gives up a write; of edits, all that wait at their place. */
export async function removeOfflineOperation(actorId: number, id: string): Promise<void> {
  const operations = besides(actorId, id);
  const settled = operations[0] && placeOfWrite(operations[0]);
  if (settled) await changeOutbox({ removed: operations.map((operation) => operation.id), settled });
}

export async function retryOfflineOperation(actorId: number, id: string): Promise<void> {
  const operations = besides(actorId, id).filter((operation) => !isForFutureDay(operation));
  await changeOutbox({ put: operations.map((operation) => ({ ...operation, ...untried })) });
}
