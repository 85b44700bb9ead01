import { createContext, useContext, useLayoutEffect, useState } from 'react';
import { createStore } from '@/app/store';

const limit = 60;

export type LastShown = ReturnType<typeof createLastShown>;

/** What pages showed when they were left: they open with it, until the server has answered anew. */
export function createLastShown() {
  const kept = new Map<string, unknown>();
  /** How much on the screen is from the last visit. */
  const outdated = createStore(0);
  return {
    outdated,
    read: (key: string) => kept.get(key),
    keep(key: string, data: unknown) {
      kept.delete(key);
      kept.set(key, data);
      const [oldest] = kept.keys();
      if (kept.size > limit && oldest !== undefined) kept.delete(oldest);
    },
    /** Returns what ends it. */
    showOutdated() {
      outdated.set(outdated.get() + 1);
      return () => outdated.set(outdated.get() - 1);
    },
  };
}

/** It belongs to the pages of one person, school, school year and work mode, and goes with them. */
export const LastShownContext = createContext<LastShown | null>(null);

/** Stays the same while a component does: a reply for the school before must not be kept for the next one. */
export function useLastShown(): LastShown | null {
  const [lastShown] = useState(useContext(LastShownContext));
  return lastShown;
}

/** Keeps the page at rest while something on it is from the last visit. */
export function useRestWhile(isOutdated: boolean, lastShown: LastShown | null): void {
  useLayoutEffect(() => (isOutdated ? lastShown?.showOutdated() : undefined), [isOutdated, lastShown]);
}
