import { useRef, useState } from 'react';

/**
 * Which of the rows in sight are ticked. A tick belongs to the rows that it was made among: once others are shown, or none
 * because their load has failed, nothing is selected. Rows that are read anew unasked are no others.
 */
export function useSelection(
  shown: { data: object | null; error: string; isUnasked: boolean },
  ids: readonly number[],
) {
  const { data, isUnasked } = shown;
  const latest = useRef(data);
  latest.current = data;
  const [ticked, setTicked] = useState({ among: data, ids: new Set<string>(), outlivesLoad: false });
  const [before, setBefore] = useState(data);
  if (before !== data) {
    setBefore(data);
    if (ticked.outlivesLoad || (isUnasked && ticked.among === before)) {
      setTicked({ among: data, ids: ticked.ids, outlivesLoad: false });
    }
  }
  const counts = data && ticked.among === data && !shown.error;
  const visible = new Set(ids.map(String));
  const selected: ReadonlySet<string> = new Set(
    counts ? [...ticked.ids].filter((id) => visible.has(id)) : [],
  );
  const tick = (chosen: Iterable<string>, outlivesLoad: boolean) =>
    setTicked({ among: latest.current, ids: new Set(chosen), outlivesLoad });
  return {
    selected,
    select: (chosen: ReadonlySet<string>) => tick(chosen, false),
    /** What was left undone: its ticks are there again when the list has been read anew. */
    keepTicked: (left: readonly number[]) => tick(left.map(String), true),
  };
}
