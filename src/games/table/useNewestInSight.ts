import { type RefObject, useLayoutEffect } from 'react';

/** Keeps the end of a list in sight that grows and scrolls. `newest` is the number of its last entry. */
export function useNewestInSight(list: RefObject<HTMLElement | null>, newest: number | undefined): void {
  // biome-ignore lint/correctness/useExhaustiveDependencies: each new entry moves the end
  useLayoutEffect(() => {
    list.current?.scrollTo({ top: list.current.scrollHeight });
  }, [newest]);
}
