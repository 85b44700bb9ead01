import { offlineStoreAvailable } from '@/app/offline/workspaceStore';
import { newUuid } from '@/app/uuid';
import {
  cellOf,
  type Entry,
  entriesOf,
  isOpen,
  newestEntries,
  type OpenEdit,
  placeOf,
  type Target,
} from './edits';
import { nextStamp } from './nextStamp';
import { buildWrite, isRefusedForPosition, type OfflineOperation } from './offlineOperation';
import { changeOutbox, outboxOf } from './outbox';
import { serverIsReached } from './reached';
import { isUnderway } from './sender';
import { unkeptCount } from './unkept';
import { wordsOfEdits } from './words';

/** Where the edits of a place are. `unkept` ones stand in this page alone, `queued` ones on the device. */
export type EditsState = 'saved' | 'waiting' | 'saving' | 'queued' | 'refused' | 'unkept';

export type Standing = {
  state: EditsState;
  /** Why the server has refused them, or could not take them. */
  error: string;
};

const operationsAt = (actorId: number, place: string) =>
  outboxOf(actorId).filter((operation) => operation.place === place);

export function standingAt(actorId: number, place: string): Standing {
  const operations = operationsAt(actorId, place);
  const request = operations.findLast((operation) => !isOpen(operation));
  const error = request?.last_error ?? '';
  if (operations.length === 0) return { state: 'saved', error: '' };
  if (isUnderway(actorId, place)) return { state: 'saving', error: '' };
  if (request?.status === 'failed' && operations.at(-1) === request) return { state: 'refused', error };
  const isHeldUp = Boolean(request?.attempts) || !serverIsReached();
  // A browser that keeps nothing would warn at every key press, and be believed no more once the connection is gone.
  if (unkeptCount() > 0 && (offlineStoreAvailable || isHeldUp)) return { state: 'unkept', error };
  const isWhole = operations.some(({ open }) => open !== 'half');
  return { state: isWhole && isHeldUp ? 'queued' : 'waiting', error };
}

/** The edits that the server has yet to take, to be laid over what it answers. */
export function waitingEntries<E extends Entry>(actorId: number, target: Target): E[] {
  return newestEntries(target, operationsAt(actorId, placeOf(target)).flatMap(entriesOf) as E[]);
}

/** What is typed into a field, from its first key until it is left: all of it can be taken back. */
export type Typing<E extends Entry = Entry> = {
  /** What stood there before. */
  former: readonly E[];
  /** Of that, what no request had taken yet. */
  replaced?: readonly OpenEdit[];
  /** When the newest of it was typed. */
  stamp?: string;
  /** The same of what is in a request. */
  leftStamp?: string;
};

type HowTo<E> = {
  half?: boolean;
  typing?: Typing | null;
  /** For their author, if the server refuses them: such as whose score it is. */
  inWords?: (entry: E) => string;
};

/**
 * Writes edits down, in the task of the key press that made them. All of them carry one moment, unless they belong to an
 * earlier one.
 */
export function putEdits<E extends Entry>(
  actorId: number,
  target: Target,
  entries: readonly E[],
  { half = false, typing, inWords }: HowTo<E> = {},
): void {
  const { endpoint, description, body, list } = target;
  const place = placeOf(target);
  const cells = new Set(entries.map((entry) => cellOf(target, entry)));
  const replaces = (entry: Entry) => cells.has(cellOf(target, entry));
  const waiting = operationsAt(actorId, place);
  const replaced = waiting.flatMap(entriesOf).filter(replaces);
  const stamp = nextStamp(replaced.map(({ recorded_at = '' }) => recorded_at));
  const put = entries.map((edit): OpenEdit => {
    const entry = { ...edit, recorded_at: edit.recorded_at ?? stamp };
    const payload = { ...body, [list]: [entry] };
    const words = inWords && wordsOfEdits(target, [entry], inWords);
    const write = buildWrite({ actorId, method: 'put', endpoint, payload, description, words });
    return { ...write, created_at: stamp, place, target, open: half ? 'half' : 'whole' };
  });
  const removed = waiting.filter(isOpen).filter((edit) => entriesOf(edit).some(replaces));
  if (typing) {
    if (typing.replaced && removed.length < entries.length) typing.leftStamp = typing.stamp;
    typing.replaced ??= removed;
    typing.stamp = stamp;
  }
  void changeOutbox({ put, removed: removed.map(({ id }) => id) });
}

/** As if nothing had been typed. What has left already is corrected, unless another device has recorded more since. */
export function takeBackEdits<E extends Entry>(
  actorId: number,
  target: Target,
  { former, replaced = [], stamp, leftStamp }: Typing<E>,
  inWords?: HowTo<E>['inWords'],
): void {
  const cells = new Set(former.map((entry) => cellOf(target, entry)));
  const typed = editsAt(actorId, target).filter((edit) =>
    entriesOf(edit).some((entry) => cells.has(cellOf(target, entry))),
  );
  const left = typed.length < former.length ? stamp : leftStamp;
  if (left) {
    const recorded_at = new Date(Date.parse(left) + 1).toISOString();
    putEdits(
      actorId,
      target,
      former.map((entry) => ({ ...entry, recorded_at })),
      { inWords },
    );
  } else {
    const put = replaced.map((edit) => ({ ...edit, id: newUuid() }));
    void changeOutbox({ put, removed: typed.map(({ id }) => id), settled: placeOf(target) });
  }
}

const editsAt = (actorId: number, target: Target) => operationsAt(actorId, placeOf(target)).filter(isOpen);

/**
 * The edits of a request that was tried, as if they had just been made: it keeps its content, and they get another one.
 */
function reopened(request: OfflineOperation, target: Target, anew: Record<string, unknown>): OpenEdit[] {
  const { actor_id: actorId, method, endpoint, description, words, created_at, scope } = request;
  return entriesOf(request).map((entry) => {
    const payload = { ...(request.payload as object), ...anew, [target.list]: [entry] };
    const write = buildWrite({ actorId, method, endpoint, payload, description, words });
    return { ...write, created_at, ...(scope && { scope }), place: placeOf(target), target, open: 'whole' };
  });
}

/** Fetches what edits say beside themselves; `isAnew` when that of some was refused, or would be. */
export type Complement = (isAnew: boolean) => Promise<Record<string, unknown>>;

/** Whether the server will refuse what a waiting edit says beside itself. */
export type WillFail = (payload: Record<string, unknown>) => boolean;

/**
 * Half-done edits get what they lack and may leave; refused ones are tried anew. Those refused for something else than
 * their position keep it: by now the device may be far from where they were made.
 */
export async function completeEdits(
  actorId: number,
  target: Target,
  fetch: Complement,
  willFail: WillFail = () => false,
): Promise<void> {
  const place = placeOf(target);
  const needsAnother = (operation: OfflineOperation) =>
    isRefusedForPosition(operation) ||
    (operation.status === 'pending' && willFail(operation.payload as Record<string, unknown>));
  const lacking = () => {
    const operations = operationsAt(actorId, place);
    const isSending = isUnderway(actorId, place);
    return {
      open: operations.filter(isOpen).filter((edit) => edit.open === 'half' || needsAnother(edit)),
      tried: operations.filter(
        (request) => request.status === 'failed' || (!isOpen(request) && !isSending && needsAnother(request)),
      ),
    };
  };
  const known = lacking();
  if (known.open.length + known.tried.length === 0) return;
  const isAnew = [...known.open, ...known.tried].some(needsAnother);
  const extra = isAnew || known.open.length > 0 ? await fetch(isAnew) : {};
  // Meanwhile more may have been made, or some were given up.
  const { open, tried } = lacking();
  const completed = open.map(
    (edit): OpenEdit => ({ ...edit, payload: Object.assign({}, edit.payload, extra), open: 'whole' }),
  );
  const put = [
    ...tried.flatMap((request) => reopened(request, target, needsAnother(request) ? extra : {})),
    ...completed,
  ];
  if (put.length > 0) void changeOutbox({ put, removed: tried.map(({ id }) => id) });
}

/** Whether there are some that the user has yet to save. */
export const hasHalfEdits = (actorId: number, target: Target) =>
  editsAt(actorId, target).some(({ open }) => open === 'half');

/** For a user who gives them up; what is on its way already stays. */
export function dropEdits(actorId: number, target: Target): void {
  const removed = editsAt(actorId, target).map(({ id }) => id);
  if (removed.length > 0) void changeOutbox({ removed });
}
