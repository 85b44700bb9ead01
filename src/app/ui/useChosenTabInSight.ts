import { type RefObject, useEffect } from 'react';

/** On a phone a row of tabs is wider than the screen: the chosen one must be in sight. */
export function useChosenTabInSight(row: RefObject<HTMLElement | null>, chosen: string | undefined): void {
  // biome-ignore lint/correctness/useExhaustiveDependencies: a new choice moves the mark that is looked up here
  useEffect(() => {
    const tab = row.current?.querySelector<HTMLElement>('[aria-selected="true"], [aria-current="page"]');
    if (row.current && tab) row.current.scrollLeft = tab.offsetLeft - row.current.clientWidth / 3;
  }, [row, chosen]);
}
