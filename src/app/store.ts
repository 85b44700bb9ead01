import { startTransition, useLayoutEffect, useState, useSyncExternalStore } from 'react';

/** A value that lives outside the page's state, so that a change draws only those who look at what has changed. */
export type Store<T> = {
  get: () => T;
  set: (next: T) => void;
  subscribe: (listener: () => void) => () => void;
};

export function createStore<T>(value: T): Store<T> {
  const listeners = new Set<() => void>();
  return {
    get: () => value,
    set: (next) => {
      if (next === value) return;
      value = next;
      for (const listener of [...listeners]) listener();
    },
    subscribe: (listener) => {
      listeners.add(listener);
      return () => void listeners.delete(listener);
    },
  };
}

/** What `select` finds in the store. It must find the same thing again as long as that has not changed. */
export function useStored<T, Part>({ subscribe, get }: Store<T>, select: (value: T) => Part): Part {
  return useSyncExternalStore(subscribe, () => select(get()));
}

/** As `useStored`, for what may follow a frame later: a sum beside the row that was pressed. */
export function useStoredSoon<T, Part>(store: Store<T>, select: (value: T) => Part): Part {
  const [shown, setShown] = useState({ store, value: store.get() });
  useLayoutEffect(() => {
    const read = () =>
      setShown((was) => {
        const value = store.get();
        return was.store === store && was.value === value ? was : { store, value };
      });
    read();
    return store.subscribe(() => startTransition(read));
  }, [store]);
  return select(shown.store === store ? shown.value : store.get());
}
