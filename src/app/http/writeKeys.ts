import { pageStorage, readJson, writeStorageSafely } from '@/app/storage';
import { newUuid } from '@/app/uuid';
import { digestOf } from './formerValues';
import { isMarkExpected } from './schoolMark';

/**
 * Keys by which the server does a write once, however often it is sent: pressed again because the reply was late or
 * lost, the same write has the same key.
 */

type KeyedWrite = {
  method: string;
  url: string;
  params: Record<string, unknown>;
  data?: unknown;
  about?: string;
  form?: string;
};

/** Writes about one thing whose outcome isn't known, oldest first. */
type OpenWrites = { area: string; keys: string[] /** Of the newest. */; content: string; form?: string };

const storageKey = 'nimbra:open-writes:v1';

/** By what they are about; only digests, since they also stand in the tab's store, for a page that is reloaded. */
const open = new Map(readJson<[string, OpenWrites][]>(pageStorage('session'), storageKey) ?? []);

function keep(): void {
  writeStorageSafely(pageStorage('session'), storageKey, JSON.stringify([...open]));
}

let onFormWrite: (form: string) => void = () => undefined;

/** Calls `hear` with the name of a form that sends a write: what the form keeps on the device must say so. */
export function hearFormWrites(hear: (form: string) => void): void {
  onFormWrite = hear;
}

/** `/tavrel/sections` of all that is written below it. */
const areaOf = (url: string) => /^(\/tavrel)?\/[^/?]+/.exec(url)?.[0] ?? url;

/** An upload is known again by the sizes of its files. */
function contentOf(data: unknown): unknown {
  if (!(data instanceof FormData)) return data;
  return [...data].map(([name, value]) => [name, value instanceof Blob ? [value.size, value.type] : value]);
}

/** The headers of a write that counts once, and what to call when it has been answered. */
export function openWrite({ method, url, params, data, about, form }: KeyedWrite) {
  const content = digestOf([params, contentOf(data)]);
  const subject = digestOf([method, url, about ?? content]);
  const last = open.get(subject);
  const keys = last?.content === content ? last.keys : [...(last?.keys ?? []), newUuid()];
  open.set(subject, { area: areaOf(url), keys, content, form });
  keep();
  if (form) onFormWrite(form);

  const headers: Record<string, string> = { 'Idempotency-Key': keys.at(-1) ?? '' };
  // Changed since: the server does only one of them. One without the mark doesn't know this header.
  if (keys.length > 1 && isMarkExpected()) headers['X-Replaces-Key'] = keys.slice(0, -1).join();
  return {
    headers,
    answered(): void {
      // The same again is meant: two siblings may well pay the same amount on one day.
      open.delete(subject);
      keep();
    },
  };
}

export type FormWrites = [subject: string, writes: OpenWrites][];

/** What a form has sent and got no answer to, for the page on which its user goes on with it. */
export const openWritesOf = (form: string): FormWrites =>
  [...open].filter(([, write]) => write.form === form);

/** The form goes on in this page: what it has sent before is still done only once. */
export function reopenWrites(writes: FormWrites): void {
  for (const [subject, write] of writes) if (!open.has(subject)) open.set(subject, write);
  keep();
}

/** What was added and then taken away may be added again: that isn't the first press any more. */
export function forgetOpenWrites(removed: string): void {
  for (const [subject, { area }] of open) if (area === areaOf(removed)) open.delete(subject);
  keep();
}
