import { presentScope } from '@/app/offline/queuedWrite';
import { newUuid } from '@/app/uuid';
import {
  cellOf,
  type Entry,
  entriesOf,
  isEdit,
  isRequest,
  newestEntries,
  placeOf,
  type Target,
} from './edits';
import { nextStamp } from './nextStamp';
import { changeOutbox, outboxOf, unkeptCount } from './outbox';
import { serverIsReached } from './reached';
import { isUnderway } from './sender';

/** Where the edits of a place are. `unkept` ones stand in this page alone, `queued` ones on the device. */
export type EditsState = 'saved' | 'waiting' | 'saving' | 'queued' | 'refused' | 'unkept';

export type Standing = {
  state: EditsState;
  /** Why the server has refused them, or could not take them. */
  error: string;
};

const recordsAt = (actorId: number, place: string) =>
  outboxOf(actorId).filter((record) => record.place === place);

export function standingAt(actorId: number, place: string): Standing {
  const records = recordsAt(actorId, place);
  const request = records.findLast(isRequest);
  const error = request?.last_error ?? '';
  if (records.length === 0) return { state: 'saved', error: '' };
  if (isUnderway(actorId, place)) return { state: 'saving', error: '' };
  if (request?.status === 'failed' && records.at(-1) === request) return { state: 'refused', error };
  if (unkeptCount() > 0) return { state: 'unkept', error };
  return { state: request?.attempts || !serverIsReached() ? 'queued' : 'waiting', error };
}

/** The edits that the server has yet to take, to be laid over what it answers. */
export function waitingEntries<E extends Entry>(actorId: number, target: Target): E[] {
  return newestEntries(target, recordsAt(actorId, placeOf(target)).flatMap(entriesOf) as E[]);
}

/**
 * Writes edits down, in the task of the key press that made them. All of them carry one moment, unless they belong to an
 * earlier one.
 */
export function putEdits(
  actorId: number,
  target: Target,
  entries: readonly Entry[],
  { half }: { half?: boolean } = {},
): void {
  const place = placeOf(target);
  const cells = new Set(entries.map((entry) => cellOf(target, entry)));
  const replaces = (entry: Entry) => cells.has(cellOf(target, entry));
  const waiting = recordsAt(actorId, place);
  const replaced = waiting.flatMap(entriesOf).filter(replaces);
  const stamp = nextStamp(replaced.map(({ recorded_at = '' }) => recorded_at));
  const scope = presentScope();
  const put = entries.map((entry) => ({
    id: newUuid(),
    actor_id: Number(actorId),
    scope,
    place,
    target,
    entry: { ...entry, recorded_at: entry.recorded_at ?? stamp },
    created_at: stamp,
    ...(half && { half }),
  }));
  const removed = waiting.filter((record) => isEdit(record) && replaces(record.entry)).map(({ id }) => id);
  void changeOutbox({ put, removed });
}

const editsAt = (actorId: number, target: Target) => recordsAt(actorId, placeOf(target)).filter(isEdit);

/** What half-done edits lacked is there now: they may leave. */
export function completeEdits(actorId: number, target: Target, extra: Record<string, unknown>): void {
  const put = editsAt(actorId, target)
    .filter(({ half }) => half)
    .map(({ half: _done, ...edit }) => ({ ...edit, with: extra }));
  if (put.length > 0) void changeOutbox({ put });
}

/** For a user who gives them up; what is on its way already stays. */
export function dropEdits(actorId: number, target: Target): void {
  const removed = editsAt(actorId, target).map(({ id }) => id);
  if (removed.length > 0) void changeOutbox({ removed });
}
