import { useMemo } from 'react';
import { createStore, type Store, useStored } from '@/app/store';
import { paginateRows } from '@/app/ui/paginateRows';
import { findLearners, sortLearnersMaleFirst } from '@/papers/learnerOrder';
import type { RosterLearner } from '../dailyRoster';
import type { Learners } from './useRoster';

/** A class is marked in one list, without pages between its learners. Only a list longer than any class has them. */
const longestClass = 75;
const rosterPageSize = 25;

function shownLearners(inOrder: readonly RosterLearner[], search: string, page: number) {
  const found = findLearners(inOrder, search);
  const pageSize = found.length > longestClass ? rosterPageSize : longestClass;
  const { rows, ...shown } = paginateRows(found, page, pageSize);
  return {
    ...shown,
    search,
    pageSize,
    /** All that the search finds, and those of them that the page shows. */
    found: new Set(found.map(({ id }) => id)),
    ids: new Set(rows.map(({ id }) => id)),
  };
}

export type RosterList = {
  /** Every learner, boys first. The search hides rows and builds none anew. */
  inOrder: readonly RosterLearner[];
  shown: Store<ReturnType<typeof shownLearners>>;
  ticked: Store<ReadonlySet<number>>;
  find: (search: string) => void;
  showPage: (page: number) => void;
  tick: (ids: Iterable<number>, on: boolean) => void;
};

const noLearners: Learners = createStore<readonly RosterLearner[]>([]);
const idsOf = (learners: readonly RosterLearner[]) => learners.map(({ id }) => id).join();

/** Which learners of the roster are listed and ticked. Ticks belong to one roster (`key`), and what is looked for to one day. */
export function useRosterList(learners: Learners | null, key: string, today: string): RosterList {
  const roster = learners ?? noLearners;
  const ids = useStored(roster, idsOf);
  // biome-ignore lint/correctness/useExhaustiveDependencies: a mark changes no place in the list
  const inOrder = useMemo(() => sortLearnersMaleFirst(roster.get()), [roster, ids]);
  // biome-ignore lint/correctness/useExhaustiveDependencies: the next day's class comes by itself
  const search = useMemo(() => ({ current: '' }), [today]);
  // Made with the rows: an effect would come after the browser has drawn them hidden.
  const shown = useMemo(() => createStore(shownLearners(inOrder, search.current, 1)), [inOrder, search]);
  // biome-ignore lint/correctness/useExhaustiveDependencies: another roster starts without ticks
  const ticked = useMemo(() => createStore<ReadonlySet<number>>(new Set()), [key]);

  return useMemo(
    () => ({
      inOrder,
      shown,
      ticked,
      find: (text) => {
        search.current = text;
        shown.set(shownLearners(inOrder, text, 1));
      },
      showPage: (page) => shown.set(shownLearners(inOrder, search.current, page)),
      tick: (chosen, on) => {
        const next = new Set(ticked.get());
        for (const id of chosen) on ? next.add(id) : next.delete(id);
        ticked.set(next);
      },
    }),
    [inOrder, search, shown, ticked],
  );
}
