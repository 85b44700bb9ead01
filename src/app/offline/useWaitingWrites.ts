import { startTransition, useEffect, useState } from 'react';
import { listen } from '@/app/events';
import { readOutbox } from '@/app/saving/outbox';
import { unsentCount } from '@/app/saving/unkept';
import { isOnItsWay, listWaiting } from '@/app/saving/waitingList';

/** Typing changes the outbox with every key; who looks at its list can wait a moment. */
const calm = 150;

/** What waits on this device for one user, as it changes here and in other tabs. */
export function useWaitingWrites(userId: number) {
  const [{ outbox }, draw] = useState<{ outbox: 'unread' | 'read' | 'unreadable' }>({ outbox: 'unread' });

  useEffect(() => {
    const show = (outbox: 'read' | 'unreadable') => () => startTransition(() => draw({ outbox }));
    let timer: ReturnType<typeof setTimeout> | undefined;
    const look = () => {
      timer = undefined;
      void readOutbox().then(show('read'), show('unreadable'));
    };
    look();
    const stop = listen('nimbra:tavrel-offline-changed', () => {
      timer ??= setTimeout(look, calm);
    });
    return () => {
      clearTimeout(timer);
      stop();
    };
  }, []);

  const all = listWaiting(userId);
  const writes = all.filter((write) => !isOnItsWay(write));
  const leaving = writes.length < all.length ? 'saving' : 'saved';
  /** `saving` while edits are about to leave, `unkept` when some stand on the open page alone. */
  const edits: 'unkept' | typeof leaving = unsentCount() > 0 ? 'unkept' : leaving;
  return { writes, edits, outbox };
}
