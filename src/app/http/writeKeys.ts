import { now } from '@/app/dates/clock';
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
  content?: unknown;
  anywhere?: boolean;
  form?: string;
};

/** Writes about one thing whose outcome isn't known, oldest first. */
type OpenWrites = {
  area: string;
  keys: string[];
  /** Of the newest. */
  content: string;
  form?: string;
  /** It is about its form, not about records that others may take away. */
  anywhere?: boolean;
  /** Of a write that doesn't say what it is about. */
  brief?: { record: string; until: number };
};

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

/** `/inventory/items/7` of all that is done with this item; the address itself where that names no record. */
const recordOf = (url: string) => digestOf(/^.*?\/\d+(?=\/|$)/.exec(url)?.[0] ?? url);

/**
 * What must not be there twice says what it is about. The others, such as “Deactivate” and “Send a test”, do no harm when
 * they are done again, and people mean them again: after this time, or after another write to the same record or, where
 * none is named, to the same address.
 */
const briefly = 15 * 60_000;

/** An upload is known again by the sizes of its files. */
function contentOf(data: unknown): unknown {
  if (!(data instanceof FormData)) return data;
  return [...data].map(([name, value]) => [name, value instanceof Blob ? [value.size, value.type] : value]);
}

/** The headers of a write that counts once, and what to call when it has been answered. */
export function openWrite({ method, url, params, data, about, anywhere, form, ...said }: KeyedWrite) {
  const content = digestOf([params, said.content ?? contentOf(data), ...(anywhere ? [url] : [])]);
  const subject = digestOf([method, anywhere ? areaOf(url) : url, about ?? content]);
  const known = open.get(subject);
  const time = now().getTime();
  const last = known?.brief && known.brief.until < time ? undefined : known;
  const keys = last?.content === content ? last.keys : [...(last?.keys ?? []), newUuid()];
  const brief = about === undefined ? { record: recordOf(url), until: time + briefly } : undefined;
  open.set(subject, { area: areaOf(url), keys, content, form, anywhere, brief });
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
  for (const [subject, write] of writes) {
    // Another form may have sent something about the same since: neither is forgotten for the other.
    const other = open.get(subject);
    const own = write.keys.filter((key) => !other?.keys.includes(key));
    open.set(subject, other ? { ...other, keys: [...own, ...other.keys] } : write);
  }
  keep();
}

/** Something else was done with the record: what had been done before is meant anew. */
export function forgetBriefWrites(done: string): void {
  const record = recordOf(done);
  const former = [...open].filter(([, { brief }]) => brief?.record === record);
  for (const [subject] of former) open.delete(subject);
  if (former.length > 0) keep();
}

/** What was added and then taken away may be added again: that isn't the first press any more. */
export function forgetOpenWrites(removed: string): void {
  for (const [subject, { area, anywhere }] of open)
    if (area === areaOf(removed) && !anywhere) open.delete(subject);
  keep();
}
