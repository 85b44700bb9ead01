import { useCallback, useMemo, useState } from 'react';
import { sortLearnersMaleFirst } from '@/papers/learnerOrder';
import type { RosterLearner } from '../dailyRoster';
import { findLearners, isUnmarked } from './rosterMarks';

export const rosterPageSize = 25;

const noIds: ReadonlySet<number> = new Set();

/** Which learners of the roster are listed, ticked and still without a mark. Ticks belong to one roster (`key`). */
export function useRosterList(students: RosterLearner[] | undefined, key: string) {
  const [list, setList] = useState({ search: '', page: 1, sought: null as RosterLearner | null });
  const [ticked, setTicked] = useState({ key, ids: noIds });

  const inOrder = useMemo(() => sortLearnersMaleFirst(students), [students]);
  const learners = useMemo(() => findLearners(inOrder, list.search), [inOrder, list.search]);
  const unmarked = useMemo(() => inOrder.filter(isUnmarked), [inOrder]);

  const select = useCallback(
    (chosen: readonly RosterLearner[], on: boolean) =>
      setTicked((was) => {
        const ids = new Set(was.key === key ? was.ids : noIds);
        for (const { id } of chosen) on ? ids.add(id) : ids.delete(id);
        return { key, ids };
      }),
    [key],
  );

  return {
    learners,
    search: list.search,
    setSearch: (search: string) => setList({ search, page: 1, sought: null }),
    rosterPage: list.page,
    showRosterPage: (page: number) => setList({ ...list, page, sought: null }),
    unmarked,
    showUnmarked: () => {
      const [first] = unmarked;
      if (!first) return;
      const page = Math.floor(inOrder.indexOf(first) / rosterPageSize) + 1;
      setList({ search: '', page, sought: { ...first } });
    },
    sought: list.sought,
    selected: ticked.key === key ? ticked.ids : noIds,
    select,
    clearSelected: () => setTicked({ key, ids: noIds }),
  };
}
