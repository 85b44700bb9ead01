import { now, nowIso } from '@/app/dates/clock';
import { getAuthToken } from '@/app/http/apiClient';
import { currentScope } from '@/app/http/schoolScope';
import { type FormWrites, openWritesOf, reopenWrites } from '@/app/http/writeKeys';
import { deviceRecords } from '@/app/offline/deviceRecords';
import { newUuid } from '@/app/uuid';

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
};

type Kept = {
  typed: object;
  /** What the form has sent and got no answer to. */
  writes: FormWrites;
};

const store = deviceRecords<UnfinishedText>('unfinished');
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

const isOld = ({ typed_at }: UnfinishedText) => now().getTime() - Date.parse(typed_at) > longestKept;

async function listTexts(): Promise<UnfinishedText[]> {
  const texts = (await store.list()) as UnfinishedText[];
  const old = texts.filter(isOld).map(({ id }) => id);
  if (old.length > 0) await store.change([], old);
  return texts.filter((text) => !isOld(text));
}

/** For each start: their forms may never be opened again. */
export async function forgetOldTexts(): Promise<void> {
  await listTexts().catch(() => undefined);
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
  let isKept = false;

  function end(): void {
    const ended = id;
    if (isKept) void write(() => store.change([], [ended]));
    isKept = false;
  }

  return {
    /** By this name, the server and the device know what the form has sent. */
    name: () => id,
    /** Null once nothing would be lost. */
    keep(typed: object | null): void {
      if (!actor || form === null) return;
      const text = typed ? keptText({ typed, writes: openWritesOf(id) } satisfies Kept) : '';
      if (text === last) return;
      last = text;
      if (!text) {
        end();
        return;
      }
      isKept = true;
      const record = { id, actor_id: actor, school_id, school_year_id, form, typed_at: nowIso(), text };
      void write(() => store.change([record], []));
    },
    /** It was saved or given up; what is typed from now on is kept again. */
    end,
    /** After `end`: it could not be saved after all. */
    keepAgain(typed: object): void {
      last = '';
      this.keep(typed);
    },
    /** What was left in this form before, the newest first. */
    async find(): Promise<UnfinishedText | null> {
      if (!actor) return null;
      const own = (await listTexts()).filter(
        (text) =>
          text.actor_id === actor &&
          text.school_id === school_id &&
          (text.school_year_id ?? null) === school_year_id &&
          text.form === form &&
          text.id !== id,
      );
      return own.sort((a, b) => b.typed_at.localeCompare(a.typed_at))[0] ?? null;
    },
    /** Goes on with what was found: from now on, it is this form's own. What it has sent is still done only once. */
    take(found: UnfinishedText): object {
      const { typed, writes }: Kept = JSON.parse(found.text);
      id = found.id;
      last = found.text;
      isKept = true;
      reopenWrites(writes);
      return typed;
    },
    discard: (found: UnfinishedText) => store.change([], [found.id]),
  };
}

const open = new Set<() => void>();

/** For a form that is on the screen. Returns the function that ends it. */
export function holdText(end: () => void): () => void {
  open.add(end);
  return () => void open.delete(end);
}

/** The user has let go of all that is typed on this page. */
export function discardTypedTexts(): void {
  for (const end of open) end();
}
