import type { OfflineOperation } from './offlineOperation';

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
export type OpenEdit = OfflineOperation & { open: 'whole' | 'half'; place: string; target: Target };

export const isOpen = (operation: OfflineOperation): operation is OpenEdit => operation.open !== undefined;

/** Names the place of edits; what it is called in the dialog may change. */
export function placeOf({ endpoint, body, form }: Target): string {
  const fields = Object.entries(body)
    .filter(([, value]) => value !== undefined)
    .sort();
  return JSON.stringify([endpoint, fields, form]);
}

export function cellOf({ cell }: Pick<Target, 'cell'>, entry: Entry): string {
  return cell.map((name) => (entry as Record<string, unknown>)[name]).join(':');
}

/** The edits that an operation brings to its place, oldest first. */
export function entriesOf({ target, payload }: OfflineOperation): Entry[] {
  return (target && (payload as Record<string, Entry[]>)[target.list]) ?? [];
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
