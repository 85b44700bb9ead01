import { startTransition, useEffect, useState } from 'react';
import { listen } from '@/app/events';
import type { WaitingRequest } from '@/app/saving/edits';
import { readOutbox, unkeptCount } from '@/app/saving/outbox';
import { isOnItsWay, listWaiting } from '@/app/saving/waitingList';

type Waiting = {
  /** Writes that couldn't leave yet; null while they aren't known. */
  writes: WaitingRequest[] | null;
  /** `saving` while edits are about to leave, `unkept` when some stand on the open page alone. */
  edits: 'saved' | 'saving' | 'unkept';
  unreadable: boolean;
};

/** Typing changes the outbox with every key; who looks at its list can wait a moment. */
const calm = 150;

/** What waits on this device for one user, as it changes here and in other tabs. */
export function useWaitingWrites(userId: number): Waiting {
  const [waiting, setWaiting] = useState<Waiting>({ writes: null, edits: 'saved', unreadable: false });

  useEffect(() => {
    let timer: ReturnType<typeof setTimeout> | undefined;
    function read() {
      timer = undefined;
      const all = listWaiting(userId);
      const writes = all.filter((write) => !isOnItsWay(write));
      const edits = unkeptCount() > 0 ? 'unkept' : writes.length < all.length ? 'saving' : 'saved';
      startTransition(() =>
        setWaiting((was) => {
          const next = { writes, edits, unreadable: false } as const;
          return JSON.stringify(was) === JSON.stringify(next) ? was : next;
        }),
      );
    }
    const readSoon = () => {
      timer ??= setTimeout(read, calm);
    };
    readOutbox().then(read, () => setWaiting((was) => ({ ...was, unreadable: true })));
    const stop = listen('nimbra:tavrel-offline-changed', readSoon);
    return () => {
      clearTimeout(timer);
      stop();
    };
  }, [userId]);

  return waiting;
}
