import { isCalendarDate } from '@/app/dates/calendarDates';
import { cleanText } from '@/app/http/cleanText';

/** A record of a reply, before anything is known of it. */
export type Wire = Record<string, unknown>;

const isRecord = (value: unknown): value is Wire =>
  typeof value === 'object' && value !== null && !Array.isArray(value);

export const asRecord = (value: unknown): Wire => (isRecord(value) ? value : {});
export const asList = (value: unknown): unknown[] => (Array.isArray(value) ? value : []);

/** The record in a reply, which the server may or may not wrap in `data`. */
export function unwrapObjectData(reply: { data?: unknown } | undefined): Wire {
  const body = reply?.data;
  return asRecord(asRecord(body).data ?? body);
}

export function positiveIdOrNull(value: unknown): number | null {
  const isWritten = typeof value === 'number' || (typeof value === 'string' && /^[1-9]\d*$/.test(value));
  const id = isWritten ? Number(value) : 0;
  return Number.isSafeInteger(id) && id > 0 ? id : null;
}

export const isTruthyFlag = (value: unknown) => value === true || value === 1 || value === '1';

/** An empty value is 0; one that is missing, or no number, is none. */
export function wholeNumberOrNull(value: unknown): number | null {
  if (value === null || value === '') return 0;
  const number = typeof value === 'number' || typeof value === 'string' ? Number(value) : Number.NaN;
  return Number.isSafeInteger(number) ? number : null;
}

/** A whole number from 0. */
export function toBoundedCount(value: unknown, most = Number.MAX_SAFE_INTEGER): number | null {
  const count = value === 0 || value === '0' ? 0 : positiveIdOrNull(value);
  return count !== null && count <= most ? count : null;
}

/** A day that the calendar has, also when a time follows it. */
export function toIsoDate(value: unknown): string | null {
  const day = typeof value === 'string' ? value.slice(0, 10) : '';
  return isCalendarDate(day) ? day : null;
}

export function uniqueById<Entry extends { id: number }>(entries: (Entry | null)[]): Entry[] {
  const found = new Map<number, Entry>();
  for (const entry of entries) if (entry && !found.has(entry.id)) found.set(entry.id, entry);
  return [...found.values()];
}

/** The texts of a list, each once. */
export const labelsOf = (value: unknown): string[] => [
  ...new Set(asList(value).flatMap((label) => cleanText(label, 100) ?? [])),
];
