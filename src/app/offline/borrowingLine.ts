import type { Reply } from '@/app/http/send';
import type { OfflineOperation } from '@/app/saving/offlineOperation';
import { newUuid } from '@/app/uuid';

/** Releases and returns of borrowed equipment leave the device in one line: a return may need the release before it. */
export const borrowingLine = 'borrowing';

/** As it stands in the outbox; the server works through a list of requests in one go. */
export const asBorrowingWrite = (write: OfflineOperation): OfflineOperation => ({
  ...write,
  method: 'post',
  place: borrowingLine,
  timeout: write.endpoint.endsWith('/bulk') ? 120_000 : 45_000,
});

/** The requests that a release or return changes. */
export function borrowingIdsOf({
  endpoint,
  payload,
}: Pick<OfflineOperation, 'endpoint' | 'payload'>): number[] {
  const id = /\d+/.exec(endpoint)?.[0];
  return id ? [Number(id)] : ((payload as { ids?: number[] } | undefined)?.ids ?? []);
}

/** What stands on of a list, as refused. It needs a key of its own: the server knows the former one for the whole list. */
export function refusedPart(write: OfflineOperation, ids: number[], last_error: string): OfflineOperation[] {
  if (ids.length === 0) return [];
  const payload = { ...(write.payload as object), ids };
  return [{ ...write, id: newUuid(), payload, status: 'failed', last_error }];
}

/** Of a list that had waited, the requests that the server left as they were: nobody is there to read its answer. */
export function leftUnchanged(write: OfflineOperation, { data }: Reply): OfflineOperation[] {
  const result = (data as { data?: { processed_ids?: number[] } } | null)?.data;
  if (write.place !== borrowingLine || !result?.processed_ids) return [];
  const left = borrowingIdsOf(write).filter((id) => !result.processed_ids?.includes(id));
  return refusedPart(write, left, 'The request had moved on meanwhile, or too few pieces were left.');
}
