import type { Reply } from '@/app/http/send';
import { newUuid } from '@/app/uuid';
import { cellOf, type Entry, entriesOf } from './edits';
import type { OfflineOperation } from './offlineOperation';

/** Beside its answer: the edits of a request that the server could not take as it took the others, and why. */
export type RefusedEdits = { refused?: { entries: Entry[]; message: string } };

/** Lets the server take the others: a client that doesn't say so may forget those that it names. */
export const keepingRefused = (write: OfflineOperation): OfflineOperation =>
  write.target ? { ...write, payload: { ...(write.payload as object), keeps_refused: true } } : write;

/** They stand on as refused, under a key of their own: the server knows the former one for the whole request. */
export function refusedEdits(write: OfflineOperation, { data }: Reply): OfflineOperation[] {
  const { refused } = (data ?? {}) as RefusedEdits;
  const { target } = write;
  if (!refused || !target) return [];
  const cells = new Set(refused.entries.map((entry) => cellOf(target, entry)));
  const entries = entriesOf(write).filter((entry) => cells.has(cellOf(target, entry)));
  const payload = { ...(write.payload as object), [target.list]: entries };
  return [{ ...write, id: newUuid(), payload, status: 'failed', last_error: refused.message }];
}
