import type { WaitingRequest } from '@/app/saving/edits';

/** Releases and returns of borrowed equipment leave the device in one line: a return may need the release before it. */
export const borrowingLine = 'borrowing';

/** As it stands in the outbox; the server works through a list of requests in one go. */
export const asBorrowingWrite = (write: WaitingRequest): WaitingRequest => ({
  ...write,
  method: 'post',
  place: borrowingLine,
  timeout: write.endpoint.endsWith('/bulk') ? 120_000 : 45_000,
});

/** The requests that a release or return changes. */
export function borrowingIdsOf({
  endpoint,
  payload,
}: Pick<WaitingRequest, 'endpoint' | 'payload'>): number[] {
  const id = /\d+/.exec(endpoint)?.[0];
  return id ? [Number(id)] : ((payload as { ids?: number[] } | undefined)?.ids ?? []);
}
