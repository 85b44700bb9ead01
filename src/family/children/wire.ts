import type { Wire } from '../familyValues';

/** Small checks out of which the family replies are read. What doesn't fit is none, never half a record. */

export const asRecord = (value: unknown): Wire | null =>
  value && typeof value === 'object' && !Array.isArray(value) ? (value as Wire) : null;

/** The first of these fields that is there at all. */
export function fieldOf(wire: Wire | null, ...names: string[]): unknown {
  return names.map((name) => wire?.[name]).find((value) => value !== undefined && value !== null);
}

/** A whole number from 0. */
export function countOf(value: unknown, most = Number.MAX_SAFE_INTEGER): number | null {
  const isWritten = typeof value === 'number' || (typeof value === 'string' && /^(0|[1-9]\d*)$/.test(value));
  const count = isWritten ? Number(value) : -1;
  return Number.isSafeInteger(count) && count >= 0 && count <= most ? count : null;
}

/** A day that the calendar has. */
export function dayOf(value: unknown): string | null {
  const [day] = (typeof value === 'string' && /^\d{4}-\d{2}-\d{2}/.exec(value)) || [];
  if (!day) return null;
  const time = Date.parse(`${day}T00:00:00Z`);
  return !Number.isNaN(time) && new Date(time).toISOString().startsWith(day) ? day : null;
}

/** The entries that can be read, each once. */
export function entriesOf<Entry extends { id: number }>(
  value: unknown,
  read: (wire: Wire) => Entry | null,
): Entry[] {
  const entries = new Map<number, Entry>();
  for (const item of Array.isArray(value) ? value : []) {
    const wire = asRecord(item);
    const entry = wire && read(wire);
    if (entry && !entries.has(entry.id)) entries.set(entry.id, entry);
  }
  return [...entries.values()];
}
