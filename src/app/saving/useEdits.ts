import { useCallback, useLayoutEffect, useRef, useState } from 'react';
import type { Reply } from '@/app/http/send';
import { createStore, type Store } from '@/app/store';
import { cellOf, type Entry, placeOf, type Target } from './edits';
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
   * anew what the server has. It does so as well after a repeated reply, which tells what the server had then.
   */
  onSettled: (entries: readonly E[], reply?: Reply, isRepeated?: boolean) => void;
  /** Another tab has changed what waits here. */
  onWaiting: () => void;
};

export type Edits<E> = {
  /** Where the edits are. Only who shows it is drawn anew when it changes. */
  standing: Store<Standing>;
  /** Writes edits down and sends them when the user pauses; `half` ones wait until the rest is there. */
  put: (entries: readonly E[], options?: { half?: boolean; with?: Record<string, unknown> }) => void;
  /** What half-done edits lacked is there now. */
  complete: (extra: Record<string, unknown>) => void;
  /** What the server has yet to take, to be laid over what the page has read. */
  waiting: () => E[];
  /** Sends now, half ones too; true when nothing waits any longer. */
  save: () => Promise<boolean>;
  /** Why the server has refused an edit, by its cell. */
  refusals: Refusals;
};

export type Refusals = Store<ReadonlyMap<string, string>>;

const saved: Standing = { state: 'saved', error: '' };
const noRefusals: ReadonlyMap<string, string> = new Map();

/** A page that saves by itself: what is typed stands on the device at once, and leaves it when the server has it. */
export function useEdits<E extends Entry>(options: Options<E>): Edits<E> {
  const { actorId, target, delay } = options;
  const place = target && placeOf(target);
  const latest = useRef(options);
  latest.current = options;
  const [standing] = useState(() => createStore(saved));
  const [refusals] = useState(() => createStore(noRefusals));

  useLayoutEffect(() => {
    function update() {
      const { state, error } = place ? standingAt(actorId, place) : saved;
      const was = standing.get();
      if (was.state !== state || was.error !== error) standing.set({ state, error });
      const refused = state === 'refused' && latest.current.target;
      refusals.set(
        refused
          ? new Map(waitingEntries(actorId, refused).map((entry) => [cellOf(refused, entry), error]))
          : noRefusals,
      );
    }
    update();
    const stopWatching = watchOutbox(({ settled, answered, elsewhere, put }) => {
      update();
      if (place && settled === place && !answered) latest.current.onSettled([]);
      else if (elsewhere && put?.some((record) => record.place === place)) latest.current.onWaiting();
    });
    const stopDeliveries = onDelivered(({ place: of, entries, reply, isRepeated }) => {
      if (of === place) latest.current.onSettled(entries as E[], reply, isRepeated);
    });
    return () => {
      stopWatching();
      stopDeliveries();
    };
  }, [actorId, place, standing, refusals]);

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

  return { standing, put, complete, waiting, save, refusals };
}
