import { titleCaseText } from '@/directory/recordRules';
import { formatInventoryDate } from '../inventory/formats';
import { isHiddenDetailKey } from '../inventory/recordDetails';

const isRecord = (value: unknown): value is object => typeof value === 'object' && value !== null;
const isDate = (text: string) => /^\d{4}-\d{2}-\d{2}(T|$)/.test(text);

function plainText(value: unknown): string {
  if (typeof value === 'boolean') return value ? 'Yes' : 'No';
  const text = String(value ?? '');
  return isDate(text) ? formatInventoryDate(text) : text;
}

/** Of a record in a list, only what can be read. */
const elementText = (element: unknown): string =>
  isRecord(element)
    ? Object.values(element)
        .filter((part) => typeof part === 'string' || typeof part === 'number')
        .map(plainText)
        .join(' · ')
    : plainText(element);

/** Any value of a record in words: a checklist reads "Good: Yes · Torn Pages: No". */
export function libraryDetailValue(value: unknown): string {
  if (Array.isArray(value)) return value.map(elementText).filter(Boolean).join(', ') || '—';
  if (!isRecord(value)) return plainText(value) || '—';
  const pairs = Object.entries(value).map(([key, part]) => `${titleCaseText(key)}: ${plainText(part)}`);
  return pairs.join(' · ') || '—';
}

const isEmpty = (value: unknown) => value === null || value === undefined || value === '';

/** Their values are codes, such as `return_requested`. */
const isState = (key: string) => /(^|_)(status|condition)$/.test(key);

const labelOf = (key: string) => (/^(lrn|isbn)$/.test(key) ? key.toUpperCase() : titleCaseText(key));

/** All that a reader may want to know of a record, in the order of its fields. */
export const libraryFacts = (record: object): [label: string, value: string][] =>
  Object.entries(record)
    .filter(([key, value]) => !isHiddenDetailKey(key) && key !== 'profile_photo_ready' && !isEmpty(value))
    .map(([key, value]) => [
      labelOf(key),
      isState(key) ? titleCaseText(String(value)) : libraryDetailValue(value),
    ]);
