import { type RefObject, useLayoutEffect } from 'react';

/** Keeps the end of a list in sight that grows and scrolls. */
export function useNewestInSight(list: RefObject<HTMLElement | null>, length: number): void {
  // biome-ignore lint/correctness/useExhaustiveDependencies: each new entry moves the end
  useLayoutEffect(() => {
    list.current?.scrollTo({ top: list.current.scrollHeight });
  }, [length]);
}
