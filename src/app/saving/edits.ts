import type { RequestScope } from '@/app/http/apiClient';

/** How the edits of one place (a section's day and period, a class record's term) are sent. */
export type Target = {
  endpoint: string;
  /** What the request says beside its edits. */
  body: Record<string, unknown>;
  /** The field of the request that lists them. */
  list: string;
  /** The fields of an edit that name its cell: a newer one replaces the older. */
  cell: readonly string[];
  /** One line for the synchronization dialog. */
  description: string;
  /** A form whose edits stay apart from those that others make at the same place. */
  form?: string;
};

/** An edit as the request carries it. */
export type Entry = object & { recorded_at?: string };

/** An edit that no request has taken yet. */
export type WaitingEdit = {
  id: string;
  actor_id: number;
  scope: RequestScope;
  place: string;
  target: Target;
  entry: Entry;
  created_at: string;
  /** It waits until the rest is there or the user saves by hand. */
  half?: boolean;
  /** What else its request must say, such as the position taken with it. */
  with?: Record<string, unknown>;
};

/** A request that waits on this device for the server. It keeps its content once it has been tried. */
export type WaitingRequest = {
  /** Also the `Idempotency-Key` of every attempt to send it. */
  id: string;
  actor_id: number;
  method: 'post' | 'put' | 'delete';
  endpoint: string;
  payload: unknown;
  description: string;
  status: 'pending' | 'failed';
  attempts: number;
  last_error: string;
  created_at: string;
  /** The school, school year and work mode in which it was made; writes of earlier builds lack it. */
  scope?: RequestScope;
  /** Requests that share a place leave one after another. */
  place?: string;
  /** How to find the edits in it. */
  target?: Target;
  /** For work that takes the server longer than usual. */
  timeout?: number;
  /** True once the server has seen this attendance write with the reconciliation header and refused it. */
  schedule_reconciliation_attempted?: boolean;
};

/** What nobody has tried to send, or is to be tried as if it were new. */
export const untried = { status: 'pending', attempts: 0, last_error: '' } as const;

export type OutboxRecord = WaitingEdit | WaitingRequest;

export const isEdit = (record: OutboxRecord): record is WaitingEdit => 'entry' in record;
export const isRequest = (record: OutboxRecord): record is WaitingRequest => !isEdit(record);

/** Names the place of edits; what it is called in the dialog may change. */
export function placeOf({ endpoint, body, form }: Target): string {
  const fields = Object.entries(body)
    .filter(([, value]) => value !== undefined)
    .sort();
  return JSON.stringify([endpoint, fields, form]);
}

export const placeOfRecord = (record: OutboxRecord) => record.place ?? record.id;

/** What the user sees as one write: all edits of a place, or a single act. */
export const writeOfRecord = (record: OutboxRecord) =>
  isEdit(record) || record.target ? placeOfRecord(record) : record.id;

export function cellOf({ cell }: Target, entry: Entry): string {
  return cell.map((name) => (entry as Record<string, unknown>)[name]).join(':');
}

/** The edits that a record brings to its place, oldest first. */
export function entriesOf(record: OutboxRecord): Entry[] {
  if (isEdit(record)) return [record.entry];
  const { target, payload } = record;
  return target ? ((payload as Record<string, Entry[]>)[target.list] ?? []) : [];
}

/** Of several edits of one cell, the one made last. */
export function newestEntries<E extends Entry>(target: Target, entries: Iterable<E>): E[] {
  const newest = new Map<string, E>();
  for (const entry of entries) {
    const cell = cellOf(target, entry);
    const known = newest.get(cell);
    if (!known || (entry.recorded_at ?? '') >= (known.recorded_at ?? '')) newest.set(cell, entry);
  }
  return [...newest.values()];
}
