import { startTransition, useCallback, useEffect, useLayoutEffect, useRef, useState } from 'react';
import type { Reply } from '@/app/http/send';
import { type Entry, placeOf, type Target } from './edits';
import { watchOutbox } from './outbox';
import { completeEdits, putEdits, type Standing, standingAt, waitingEntries } from './placeEdits';
import { onDelivered, replayOfflineQueue, sendSoon } from './sender';

type Options<E> = {
  actorId: number;
  /** Where the page's edits belong; null while it shows none. */
  target: Target | null;
  /** How long the user pauses before they go out. */
  delay: number;
  /**
   * Edits of this place have left the device. Without a reply they were sent from elsewhere, or given up: the page reads
   * anew what the server has.
   */
  onSettled: (entries: readonly E[], reply?: Reply) => void;
};

export type Edits<E> = Standing & {
  /** Writes edits down and sends them when the user pauses; `half` ones wait until the rest is there. */
  put: (entries: readonly E[], options?: { half?: boolean; with?: Record<string, unknown> }) => void;
  /** What half-done edits lacked is there now. */
  complete: (extra: Record<string, unknown>) => void;
  /** What the server has yet to take, to be laid over what the page has read. */
  waiting: () => E[];
  /** Sends now, half ones too; true when nothing waits any longer. */
  save: () => Promise<boolean>;
};

const saved: Standing = { state: 'saved', error: '' };

/** A page that saves by itself: what is typed stands on the device at once, and leaves it when the server has it. */
export function useEdits<E extends Entry>({ actorId, target, delay, onSettled }: Options<E>): Edits<E> {
  const place = target && placeOf(target);
  const latest = useRef({ target, onSettled });
  latest.current = { target, onSettled };

  const read = useCallback(() => (place ? standingAt(actorId, place) : saved), [actorId, place]);
  const [standing, setStanding] = useState(read);
  useLayoutEffect(() => {
    const update = () => {
      const next = read();
      // What the page says about an edit must not hold up the next key.
      startTransition(() =>
        setStanding((was) => (was.state === next.state && was.error === next.error ? was : next)),
      );
    };
    update();
    return watchOutbox(update);
  }, [read]);

  useEffect(() => {
    if (!place) return;
    const stopDeliveries = onDelivered((delivery) => {
      if (delivery.place === place) latest.current.onSettled(delivery.entries as E[], delivery.reply);
    });
    const stopOthers = watchOutbox(({ settled, answered }) => {
      if (settled === place && !answered) latest.current.onSettled([]);
    });
    return () => {
      stopDeliveries();
      stopOthers();
    };
  }, [place]);

  const put = useCallback<Edits<E>['put']>(
    (entries, options) => {
      if (!latest.current.target) return;
      putEdits(actorId, latest.current.target, entries, options);
      sendSoon(actorId, delay);
    },
    [actorId, delay],
  );
  const complete = useCallback<Edits<E>['complete']>(
    (extra) => {
      if (!latest.current.target) return;
      completeEdits(actorId, latest.current.target, extra);
      sendSoon(actorId, delay);
    },
    [actorId, delay],
  );
  const waiting = useCallback(
    () => (latest.current.target ? waitingEntries<E>(actorId, latest.current.target) : []),
    [actorId],
  );
  const save = useCallback(async () => {
    if (!place) return true;
    await replayOfflineQueue(actorId, place);
    return standingAt(actorId, place).state === 'saved';
  }, [actorId, place]);

  return { ...standing, put, complete, waiting, save };
}
