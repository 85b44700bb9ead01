import { titleCaseText } from '@/directory/recordRules';
import { formatInventoryDate } from './formats';

/** Marks that screens add to a record before they show it. */
const marks = ['workflowMode', 'metric', 'historyType'];

export const isHiddenDetailKey = (key: string): boolean =>
  key === 'id' || /_ids?$/.test(key) || key.startsWith('can_') || marks.includes(key);

/** A value in words; its field's name tells whether it is a date. */
export function formatDetailValue(key: string, value: unknown): string {
  if (value === null || value === undefined || value === '') return '—';
  if (typeof value === 'boolean') return value ? 'Yes' : 'No';
  if (Array.isArray(value)) return value.join(', ');
  if (typeof value === 'object') return JSON.stringify(value);
  return /_(at|date|time)$/.test(key) ? formatInventoryDate(String(value)) : String(value);
}

/** What a reader may want to know of any record, in the order of its fields. */
export function recordFacts(record: object): [label: string, value: string][] {
  return Object.entries(record)
    .filter(
      ([key, value]) => !isHiddenDetailKey(key) && value !== null && value !== undefined && value !== '',
    )
    .map(([key, value]) => [titleCaseText(key), formatDetailValue(key, value)]);
}
