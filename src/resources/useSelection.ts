import { useState } from 'react';

/**
 * The rows ticked in a list. A tick belongs to the rows that it was made among: once others are shown, or none because
 * their load has failed, nothing is selected.
 */
export function useSelection(shown: { data: object | null; error: string }) {
  const [ticked, setTicked] = useState({ among: shown.data, ids: new Set<string>() });
  const counts = ticked.among === shown.data && !shown.error;
  const selected: ReadonlySet<string> = counts ? ticked.ids : new Set();
  return {
    selected,
    select: (ids: ReadonlySet<string>) => setTicked({ among: shown.data, ids: new Set(ids) }),
  };
}
