import { isNativeShell } from '@/app/config/config';
import { announce } from '@/app/events';
import type { Reply } from '@/app/http/send';
import { offlineStoreAvailable } from '@/app/offline/workspaceStore';
import { once } from '@/app/once';
import { withTimeout } from '@/app/push/withTimeout';
import { takeFormerQueue, withPayload } from './formerQueue';
import type { OfflineOperation } from './offlineOperation';
import { outboxStore } from './outboxStore';
import { unkept } from './unkept';

/** What waits on this device for the server, as this page knows it: screens and the sender read it without a pause. */
const records = new Map<string, OfflineOperation>();

/** What has left: the store may still be on its way to bring it back. */
const gone = new Set<string>();

type Delivery = {
  request: OfflineOperation;
  reply: Reply;
  /** Sent before: the server repeats its first answer, and may know more by now. */
  isRepeated: boolean;
};

type OutboxChange = {
  put?: readonly OfflineOperation[];
  removed?: readonly string[];
  /** The place whose edits the server has, or will never get. */
  settled?: string;
  /** The address of an act that the server has done now, whichever tab has sent it. Edits have their `settled`. */
  done?: string;
  /** With the server's answer, if this page has sent them: others must ask the server. */
  delivery?: Delivery;
  /** Another tab has made it, or an earlier page. */
  elsewhere?: boolean;
};

const watchers = new Set<(change: OutboxChange) => void>();

const otherTabs =
  isNativeShell || !offlineStoreAvailable ? null : new BroadcastChannel('school-records-outbox');
if (otherTabs)
  otherTabs.onmessage = ({ data }: MessageEvent<OutboxChange>) => {
    const put = data.put?.map(withPayload) ?? [];
    apply({ ...data, put: put.filter(({ id }) => !gone.has(id)), elsewhere: true });
    // The other tab had yet to hear that it has left, and has kept it once more.
    const removed = put.map(({ id }) => id).filter((id) => gone.has(id));
    if (removed.length > 0) void changeOutbox({ removed });
  };

function apply(change: OutboxChange): void {
  for (const record of change.put ?? []) records.set(record.id, record);
  for (const id of change.removed ?? []) {
    records.delete(id);
    unkept.delete(id);
    gone.add(id);
  }
  for (const watcher of [...watchers]) watcher(change);
  announce('nimbra:tavrel-offline-changed');
}

async function keep(put: readonly OfflineOperation[], removed: readonly string[]): Promise<boolean> {
  const owed = [...unkept.keys()].flatMap((id) => records.get(id) ?? []);
  const stored = outboxStore.change([...owed, ...put], removed).then(
    () => true,
    () => false,
  );
  // Until a silent store answers, it keeps nothing.
  const isKept = await withTimeout(stored, 'It is busy.').catch(() => false);
  if (isKept) for (const { id } of owed) unkept.delete(id);
  else for (const record of put) if (records.has(record.id)) unkept.set(record.id, record);
  // Whoever shows where the edits are has drawn them as kept.
  if (owed.length > 0 || unkept.size > 0) apply({});
  // A write isn't refused for a slow store: it may be on its way to the server.
  return stored;
}

/** Takes effect at once, here and in other tabs. Answers whether the device has kept it. */
export function changeOutbox({ delivery, ...change }: OutboxChange): Promise<boolean> {
  // The store first: drawing what has changed may take the rest of this task.
  const kept = keep(change.put ?? [], change.removed ?? []);
  apply({ ...change, delivery });
  otherTabs?.postMessage(change);
  return kept;
}

/** Until then this page knows only its own edits. A store that can't be read is asked again by the next caller. */
export const readOutbox = once(async () => {
  if (!offlineStoreAvailable) return;
  // A damaged offline document must not hide what waits beside it.
  const former = await takeFormerQueue().catch(() => []);
  if (former.length > 0) otherTabs?.postMessage({ put: former });
  const stored = (await outboxStore.list()).map(withPayload);
  stored.sort((a, b) => a.created_at.localeCompare(b.created_at));
  const known = [...records.values()];
  records.clear();
  for (const record of [...former, ...stored, ...known])
    if (!gone.has(record.id)) records.set(record.id, record);
  // A page that didn't wait for the store is already there.
  apply({ put: [...records.values()], elsewhere: true });
});

/** For whoever shows or sends what waits: nobody waits long for a store that stays silent. */
export const readOutboxInTime = (): Promise<void> =>
  withTimeout(readOutbox(), 'The device is busy.', 3_000).catch(() => undefined);

/** One user's records, in the order in which they were made. */
export function outboxOf(actorId: number): OfflineOperation[] {
  return [...records.values()].filter(({ actor_id }) => Number(actor_id) === Number(actorId));
}

/** What the device could not keep, it may have space for by now. */
export async function keepAgain(): Promise<void> {
  if (unkept.size > 0) await keep([], []);
}

/** Returns the unsubscribe function. */
export function watchOutbox(watcher: (change: OutboxChange) => void): () => void {
  watchers.add(watcher);
  return () => void watchers.delete(watcher);
}
