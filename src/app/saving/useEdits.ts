import { useLayoutEffect, useMemo, useRef, useState } from 'react';
import type { Reply } from '@/app/http/send';
import { createStore, type Store } from '@/app/store';
import { cellOf, type Entry, entriesOf, placeOf, type Target } from './edits';
import { watchOutbox } from './outbox';
import {
  type Complement,
  completeEdits,
  putEdits,
  type Standing,
  standingAt,
  type Typing,
  takeBackEdits,
  type WillFail,
  waitingEntries,
} from './placeEdits';
import { replayOfflineQueue, sendSoon } from './sender';

type Options<E> = {
  actorId: number;
  /** Where the page's edits belong; null while it shows none. */
  target: Target | null;
  /** What an edit says where the page isn't at hand, such as “Reyes, Ana · Quiz 2: 23”. */
  inWords: (entry: E) => string;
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

export type Edits<E extends Entry> = {
  /** Where the edits are. Only who shows it is drawn anew when it changes. */
  standing: Store<Standing>;
  /** Writes edits down and sends them when the user pauses; `half` ones wait until the rest is there. */
  put: (entries: readonly E[], options?: { half?: boolean; typing?: Typing<E> | null }) => void;
  /** For a text that turns out to say nothing. */
  takeBack: (typing: Typing<E>) => void;
  /** Fetches what half-done edits lack. Those refused for their position, or sure to be, are tried anew with it. */
  complete: (fetch: Complement, willFail?: WillFail) => Promise<void>;
  /** What the server has yet to take, to be laid over what the page has read. */
  waiting: () => E[];
  /** Sends now, refused ones too; true when nothing waits any longer. */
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
    return watchOutbox(({ settled, delivery, elsewhere, put }) => {
      update();
      const { onSettled, onWaiting } = latest.current;
      if (place && settled === place) {
        const entries = delivery ? entriesOf(delivery.request) : [];
        onSettled(entries as E[], delivery?.reply, delivery?.isRepeated);
      } else if (elsewhere && put?.some((record) => record.place === place)) onWaiting();
    });
  }, [actorId, place, standing, refusals]);

  return useMemo(() => {
    function write(edit: (at: Target) => void): void {
      if (!latest.current.target) return;
      edit(latest.current.target);
      sendSoon(actorId, delay);
    }
    return {
      standing,
      refusals,
      put: (entries, options) =>
        write((at) => putEdits(actorId, at, entries, { ...options, inWords: latest.current.inWords })),
      takeBack: (typing) => write((at) => takeBackEdits(actorId, at, typing, latest.current.inWords)),
      async complete(fetch, willFail) {
        // The page may have moved on to another place when it is there.
        const at = latest.current.target;
        if (!at) return;
        await completeEdits(actorId, at, fetch, willFail);
        sendSoon(actorId, delay);
      },
      waiting: () => (latest.current.target ? waitingEntries<E>(actorId, latest.current.target) : []),
      async save() {
        if (!place) return true;
        await replayOfflineQueue(actorId, place);
        return standingAt(actorId, place).state === 'saved';
      },
    };
  }, [actorId, place, delay, standing, refusals]);
}
