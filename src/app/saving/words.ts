import { isNativeShell } from '@/app/config/config';
import { cellOf, type Entry, entriesOf, type Target } from './edits';
import type { OfflineOperation } from './offlineOperation';
import { heldTextKey, lockText, unlockText } from './textKey';

type Text = { text: string; locked?: boolean };

/**
 * What a write says to whoever made it, such as “Reyes, Ana · Quiz 2: 23”. It stays on the device and goes with its write.
 * Each edit has its own, whichever request it leaves in.
 */
export type Words = Readonly<Record<string, Text>>;

/** Of an act, which has no edits. */
export const wordsOfAct = (text: string): Words => ({ act: { text } });

const nameOf = (target: Pick<Target, 'cell'>, entry: Entry) =>
  `${cellOf(target, entry)} ${entry.recorded_at}`;

export const wordsOfEdits = <E extends Entry>(
  target: Pick<Target, 'cell'>,
  entries: readonly E[],
  inWords: (entry: E) => string,
): Words => Object.fromEntries(entries.map((entry) => [nameOf(target, entry), { text: inWords(entry) }]));

/** The same words for edits that get other moments. */
export function restamped(words: Words, at: (stamp: string) => string): Words {
  const anew = Object.entries(words).map(([name, text]) => {
    const cell = name.slice(0, name.lastIndexOf(' '));
    return [`${cell} ${at(name.slice(cell.length + 1))}`, text] as const;
  });
  return Object.fromEntries(anew);
}

/** Without those of edits that have left already. */
function ownWords(operation: OfflineOperation): [name: string, text: Text][] {
  const { target, words = {} } = operation;
  if (!target) return Object.entries(words);
  const names = entriesOf(operation).map((entry) => nameOf(target, entry));
  return names.flatMap((name) => (words[name] ? [[name, words[name]]] : []));
}

async function lock({ text }: Text): Promise<Text | null> {
  const key = heldTextKey();
  return key && { text: await lockText(text, key), locked: true };
}

const locks = new WeakMap<Text, Promise<Text | null>>();

/** Once: a write is stored anew after each try, and its author may have signed out by then. */
function locked(text: Text): Promise<Text | null> {
  if (text.locked) return Promise.resolve(text);
  // The write itself is kept in any case.
  const lockedText = locks.get(text) ?? lock(text).catch(() => null);
  locks.set(text, lockedText);
  return lockedText;
}

/** The write as the device keeps it. In a browser, whoever comes next could read what isn't locked. */
export async function withLockedWords(write: OfflineOperation): Promise<OfflineOperation> {
  if (!write.words) return write;
  const words = await Promise.all(
    ownWords(write).map(async ([name, text]) => {
      const kept = isNativeShell ? text : await locked(text);
      return kept ? [[name, kept] as const] : [];
    }),
  );
  return { ...write, words: Object.fromEntries(words.flat()) };
}

export type Line = { name: string; text: string };

/** For the author, line by line. Edits of earlier releases say nothing: they are counted beside others, or left out. */
export async function readWords(write: OfflineOperation): Promise<Line[]> {
  const key = heldTextKey();
  const read = ownWords(write).map(async ([name, { text, locked }]) => {
    const readable = locked ? key && (await unlockText(text, key)) : text;
    return readable ? [{ name, text: readable }] : [];
  });
  const lines = (await Promise.all(read)).flat();
  const others = entriesOf(write).length - lines.length;
  return lines.length > 0 && others > 0 ? [...lines, { name: 'others', text: `and ${others} more` }] : lines;
}
