import { now, nowIso } from '@/app/dates/clock';
import { hasSchoolAnswered } from '@/app/dates/schoolTime';
import { getAuthToken } from '@/app/http/apiClient';
import { currentScope } from '@/app/http/schoolScope';
import { type FormWrites, hearFormWrites, openWritesOf, reopenWrites } from '@/app/http/writeKeys';
import { deviceRecords } from '@/app/offline/deviceRecords';
import { namesInUse, showInUse } from '@/app/offline/locks';
import { offlineStoreAvailable } from '@/app/offline/workspaceStore';
import { newUuid } from '@/app/uuid';
import { tabTexts } from './tabTexts';
import { heldTextKey, lockText, type TextKey, unlockText } from './textKey';

/** What someone has typed into a form and not saved. It is never sent by itself. */
export type UnfinishedText = {
  id: string;
  actor_id: number;
  school_id: number | null;
  /** Null for the current year, and in texts of earlier builds. */
  school_year_id?: number | null;
  /** The form, and the record that it is about. */
  form: string;
  typed_at: string;
  /** `Kept`, as JSON. */
  text: string;
  /** The text can be read with the key of its writer alone. */
  locked?: boolean;
};

type Kept = {
  typed: object;
  /** What the form has sent. */
  writes: FormWrites;
};

const store = offlineStoreAvailable ? deviceRecords<UnfinishedText>('unfinished') : tabTexts;
const longestKept = 14 * 86_400_000;

const isSecret = /password|secret$|token|signature/i;
/** Pictures, and signatures that were drawn, are addresses that hold their data. */
const isFile = (value: unknown) =>
  value instanceof Blob || (typeof value === 'string' && value.startsWith('data:'));

/** The text as it may stay on the device: without passwords, files and signatures. */
const keptText = (text: object) =>
  JSON.stringify(text, (name, value) =>
    isSecret.test(name) || [value].flat().some(isFile) ? undefined : value,
  );

/** The same as an object, for what travels. */
export const withoutSecrets = <Values extends object>(values: Values): Partial<Values> =>
  JSON.parse(keptText(values));

/** By the clock of the device alone, a text of yesterday may be years old. */
const isOld = ({ typed_at }: UnfinishedText) =>
  hasSchoolAnswered() && now().getTime() - Date.parse(typed_at) > longestKept;

async function listTexts(): Promise<UnfinishedText[]> {
  const texts = (await store.list()) as UnfinishedText[];
  const old = texts.filter(isOld).map(({ id }) => id);
  if (old.length > 0) await store.change([], old);
  return texts.filter((text) => !isOld(text));
}

/** While there is no key, a text stays as it is; so it does where the browser can't encrypt. */
const locked = async (text: UnfinishedText, key: TextKey | null): Promise<UnfinishedText> =>
  key && !text.locked && offlineStoreAvailable
    ? { ...text, text: await lockText(text.text, key), locked: true }
    : text;

/** Null for what somebody else has written. */
async function unlocked(found: UnfinishedText, key: TextKey | null): Promise<UnfinishedText | null> {
  if (!found.locked) return found;
  const text = key && (await unlockText(found.text, key));
  return text ? { ...found, text, locked: false } : null;
}

/** By this name, other tabs know that it is still being typed. */
const typingOf = ({ id }: { id: string }) => `unfinished text ${id}`;

/** Those that nobody is typing now. */
async function listLeftTexts(): Promise<UnfinishedText[]> {
  const texts = await listTexts();
  // Only then: a form that has just made way for this one is still closing.
  const inUse = await namesInUse();
  return texts.filter((text) => !inUse.has(typingOf(text)));
}

/**
 * For each start, since their forms may never be opened again: forgets the old texts, and locks those of this user that
 * were written without a key.
 */
export async function tidyTexts(actorId: number): Promise<void> {
  for (const form of open) form.lock();
  const key = heldTextKey();
  const texts = await listLeftTexts();
  const plain = texts.filter((text) => text.actor_id === actorId && !text.locked);
  if (key && plain.length > 0)
    await store.change(await Promise.all(plain.map((text) => locked(text, key))), []);
}

/** The frame that shows a key press doesn't wait for the disk. A page that was hidden meanwhile draws none. */
const afterFrame = () =>
  new Promise<void>((resolve) => {
    if (document.hidden) return resolve();
    requestAnimationFrame(() => setTimeout(resolve));
    setTimeout(resolve, 300);
  });

/** Runs one change after the other, so that the newest stands at the end. What has been overtaken is left out. */
function inTurn() {
  let next: (() => Promise<void>) | null = null;
  let isBusy = false;
  return async (change: () => Promise<void>) => {
    next = change;
    if (isBusy) return;
    isBusy = true;
    while (next) {
      await afterFrame();
      const newest: () => Promise<void> = next;
      next = null;
      // A device that keeps nothing leaves the form as it is.
      await newest().catch(() => undefined);
    }
    isBusy = false;
  };
}

/** Keeps what one open form holds. Without a name, or a signed-in user, nothing is kept. */
export function createTextKeeper(form: string | null) {
  const { actor_id, school_id = null, school_year_id = null } = currentScope();
  const actor = form !== null && getAuthToken() ? actor_id : null;
  const write = inTurn();
  let id = newUuid();
  let last = '';
  let shown: object | null = null;
  let kept: UnfinishedText | null = null;
  let stopUse: (() => void) | null = null;
  /** What was answered stays among it: the page may end before anyone has read the answer. */
  let sent = new Map<string, FormWrites[number][1]>();
  /** The form's own: the session may end while it is open. */
  let key = heldTextKey();

  function ownKey(): TextKey | null {
    if (currentScope().actor_id === actor) key ??= heldTextKey();
    return key;
  }

  function put(record: UnfinishedText): void {
    kept = record;
    stopUse ??= showInUse(typingOf(record));
    const own = ownKey();
    void write(async () => store.change([await locked(record, own)], []));
  }

  function close(): void {
    stopUse?.();
    stopUse = null;
  }

  function end(): void {
    const ended = id;
    if (kept) void write(() => store.change([], [ended]));
    kept = null;
    sent.clear();
    close();
  }

  /** What was left in this form before, the newest first. */
  async function listLeft(): Promise<UnfinishedText[]> {
    if (!actor) return [];
    const own = (await listLeftTexts()).filter(
      (text) =>
        text.actor_id === actor &&
        text.school_id === school_id &&
        (text.school_year_id ?? null) === school_year_id &&
        text.form === form &&
        text.id !== id,
    );
    const readable = await Promise.all(own.map((text) => unlocked(text, ownKey())));
    const found = readable.filter((text) => text !== null);
    return found.sort((a, b) => b.typed_at.localeCompare(a.typed_at));
  }

  return {
    /** By this name, the server and the device know what the form has sent. */
    name: () => id,
    /** Null once nothing would be lost. */
    keep(typed: object | null): void {
      if (!actor || form === null) return;
      shown = typed;
      for (const [subject, write] of openWritesOf(id)) sent.set(subject, write);
      const text = typed ? keptText({ typed, writes: [...sent] } satisfies Kept) : '';
      if (text === last) return;
      last = text;
      if (text) put({ id, actor_id: actor, school_id, school_year_id, form, typed_at: nowIso(), text });
      else end();
    },
    /** It was saved or given up; what is typed from now on is kept again. */
    end,
    /** After `end`: it could not be saved after all. */
    keepAgain(typed: object): void {
      last = '';
      this.keep(typed);
    },
    /** The form has sent something; what was given up or handed over stays away. */
    keepWrites(): void {
      if (kept) this.keep(shown);
    },
    /** The form has gone, whatever became of its text. */
    close,
    /** There may be a key now. */
    lock: () => void (kept && put(kept)),
    find: async (): Promise<UnfinishedText | null> => (await listLeft())[0] ?? null,
    /**
     * Goes on with what was found: from now on, it is this form's own. What it has sent is still done only once. Null when
     * another tab was faster: there it may be saved by now.
     */
    async take({ id: wanted }: UnfinishedText): Promise<object | null> {
      const found = (await listLeft()).find((text) => text.id === wanted);
      if (!found) return null;
      const { typed, writes }: Kept = JSON.parse(found.text);
      close();
      id = found.id;
      last = found.text;
      kept = found;
      stopUse = showInUse(typingOf(found));
      sent = new Map(writes);
      reopenWrites(writes);
      return typed;
    },
    discard: (found: UnfinishedText) => store.change([], [found.id]),
  };
}

type TextKeeper = ReturnType<typeof createTextKeeper>;

const open = new Set<TextKeeper>();

hearFormWrites((name) => {
  for (const keeper of open) if (keeper.name() === name) keeper.keepWrites();
});

/** For a form that is on the screen. Returns the function for when it goes. */
export function holdText(keeper: TextKeeper): () => void {
  open.add(keeper);
  return () => {
    open.delete(keeper);
    keeper.close();
  };
}

/** The user has let go of all that is typed on this page. */
export function discardTypedTexts(): void {
  for (const keeper of open) keeper.end();
}
