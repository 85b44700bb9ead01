import { useCallback, useEffect, useLayoutEffect, useMemo, useRef, useState } from 'react';
import type { SchoolContext } from '@/app/access/types';
import { manilaDate, now } from '@/app/dates/clock';
import { describeRequestError } from '@/app/http/reply';
import { emptyRequestCache } from '@/app/http/requestCache';
import { mayPass } from '@/app/http/retryable';
import { useLoad } from '@/app/http/useLoad';
import { copyIdentity } from '@/app/offline/snapshotIdentity';
import { readSnapshot } from '@/app/offline/snapshots';
import { useCorrectAddress } from '@/app/routes/useCorrectAddress';
import { useStrayLink } from '@/directory/useStrayLink';
import { listTeachingLoads, listTeachingLoadsOfTerm, loadsIn } from '../api';
import { isGradedLoad } from '../gradedLoads';
import type { TeachingLoad } from '../types';
import { type KeptLoads, keptLoads } from './keptLoads';
import {
  changeFilter,
  filtersOf,
  isNamed,
  type LoadFilters,
  noFilters,
  passes,
  pickLoad,
  termOf,
} from './loadFilters';
import { recordAddress, type Selection } from './selection';

type LoadList = { loads: TeachingLoad[]; cachedAt?: string };

const noLoads: TeachingLoad[] = [];

export type TeachingLoads = {
  loading: boolean;
  /** When this device kept the list that is shown for want of a connection. */
  cachedAt: string | undefined;
  error: string;
  reload: () => Promise<void>;
  /** The loads of the current term. */
  ofTerm: TeachingLoad[];
  /** Those of every term. */
  all: readonly TeachingLoad[];
  selected: number;
  /** A link has named a class that the user doesn't have; this one is shown in its place. */
  isStray: boolean;
  term: number;
  filters: LoadFilters;
  changeLoadFilter: (key: keyof LoadFilters, value: string) => void;
  selectLoad: (load: number) => void;
  switchTerm: (term: number) => Promise<void>;
};

type Options = {
  actorId: number;
  context: SchoolContext;
  selection: Selection;
  /** Learners and families choose from a plain list. */
  filtered: boolean;
  openRecord: (load: number, term: number) => void;
  say: (message: string) => void;
};

async function readLoads(actorId: number, identity: string): Promise<LoadList> {
  try {
    return { loads: (await listTeachingLoads()).filter(isGradedLoad) };
  } catch (failure) {
    const kept = await readSnapshot<KeptLoads>('bootstrap', actorId, identity);
    if (!kept) throw failure;
    const loads = loadsIn(keptLoads(kept.data, manilaDate()));
    if (loads.length === 0) throw failure;
    return { loads, cachedAt: kept.cached_at };
  }
}

/** Without connection, the list that is open holds the other terms too. */
async function readTerm(term: number, known: readonly TeachingLoad[]): Promise<readonly TeachingLoad[]> {
  try {
    return (await listTeachingLoadsOfTerm(term, now().getTime())).filter(isGradedLoad);
  } catch (failure) {
    if (known.length === 0 || !mayPass(failure)) throw failure;
    return known;
  }
}

/** Which class records the viewer may open, and the way from one to another. */
export function useTeachingLoads(options: Options): TeachingLoads {
  const { actorId, context, selection, filtered, openRecord, say } = options;
  const { term, section, item, learner } = selection;
  const correctAddress = useCorrectAddress();
  const [chosen, setChosen] = useState<LoadFilters | null>(null);
  const [switching, setSwitching] = useState(false);

  const identity = copyIdentity(context);
  // What runs now is another class tomorrow. A record that is open stays so.
  const day = useRef(manilaDate());
  if (!selection.load) day.current = manilaDate();
  const { data, outdated, error, loading, reload } = useLoad(
    () => readLoads(actorId, identity),
    [actorId, identity, day.current],
    { keepAs: 'teaching loads' },
  );

  const loads = data?.loads;
  const cachedAt = data?.cachedAt;
  const named = loads?.find((load) => isNamed(load, selection.load));
  const selected = named?.id ?? selection.load;
  const ofTerm = useMemo(() => (loads ?? []).filter((load) => termOf(load) === term), [loads, term]);
  const open = ofTerm.find(({ id }) => id === selected);
  const picked = pickLoad(loads ?? [], { load: selected, term, section });

  const start = open ?? picked;
  const filters = useMemo(() => {
    // A link or the browser's back button may open a load that the filters hide: then they follow it.
    if (chosen && (!open || passes(open, chosen))) return chosen;
    return filtered && start ? filtersOf(start) : noFilters;
  }, [chosen, open, start, filtered]);

  const listed = term > 0 && loads?.some(({ id }) => id === selected);
  const isOpen = open?.id === selection.load;
  const target = isOpen
    ? undefined
    : (open ?? (listed ? ofTerm.find((load) => passes(load, filters)) : picked));
  // A link that only lacks the term still leads to its score.
  const address =
    target &&
    recordAddress(target.id, termOf(target), target.id === selected ? { item, learner } : undefined);
  const isListed = selected
    ? named !== undefined
    : !section || loads?.some(({ section_id }) => section_id === section) === true;
  // The classes of the last visit may lack the one that a link names.
  const mayCorrect = isListed || !outdated;
  useEffect(() => {
    if (address && mayCorrect) void correctAddress(address);
  }, [address, mayCorrect, correctAddress]);

  const isStray = useStrayLink({
    isListed,
    shown: (target ?? open)?.id ?? 0,
    isSettled: !outdated,
  });

  const selectLoad = useCallback((load: number) => openRecord(load, term), [openRecord, term]);

  const changeLoadFilter = useCallback(
    (key: keyof LoadFilters, value: string) => {
      const next = changeFilter(ofTerm, filters, key, value);
      setChosen(next);
      const first = ofTerm.find((load) => passes(load, next));
      if (first) selectLoad(first.id);
    },
    [ofTerm, filters, selectLoad],
  );

  const left = useRef(false);
  // At once: other effects end a moment after the next page is there.
  useLayoutEffect(() => {
    left.current = false;
    return () => {
      left.current = true;
    };
  }, []);

  /** False when the term has no record to open. */
  const openTerm = useCallback(
    async (next: number): Promise<boolean> => {
      say('');
      try {
        const list = await readTerm(next, loads ?? []);
        const found = list.filter((load) => termOf(load) === next);
        // Whoever has gone to another page meanwhile is not called back.
        if (left.current) return false;
        const { grade, section: base, subsection } = filters;
        const first =
          // Not the class's first subject: whoever has several would type into the wrong one.
          found.find(({ id }) => id === selected) ??
          found.find((load) => passes(load, { grade, section: base, subsection, subject: '' })) ??
          found.find((load) => passes(load, { ...noFilters, grade, section: base })) ??
          found[0];
        if (!first) {
          say(`No authorized class-record subject is assigned to you for Term ${next}.`);
          return false;
        }
        // Without connection, a page that started anew would have no loads at all.
        if (list === loads) {
          openRecord(first.id, next);
          return false;
        }
        emptyRequestCache();
        // The state makes the page start anew, as after opening its address.
        const state = { openedAt: now().getTime() };
        void correctAddress(recordAddress(first.id, next), state);
        return true;
      } catch (failure) {
        say(describeRequestError(failure, `Term ${next} teaching loads could not be opened.`));
        return false;
      }
    },
    [filters, loads, selected, correctAddress, openRecord, say],
  );

  const switchTerm = useCallback(
    async (next: number) => {
      if (![1, 2, 3].includes(next)) return;
      // From here on this page only waits to be replaced: its filters would still lead to the old term.
      setSwitching(true);
      if (!(await openTerm(next))) setSwitching(false);
    },
    [openTerm],
  );

  return useMemo(
    () => ({
      loading: switching || (loading && !loads),
      cachedAt,
      error,
      reload,
      ofTerm,
      all: loads ?? noLoads,
      selected,
      isStray: filtered && isStray,
      term,
      filters,
      changeLoadFilter,
      selectLoad,
      switchTerm,
    }),
    [
      switching,
      loading,
      loads,
      cachedAt,
      error,
      reload,
      ofTerm,
      selected,
      filtered,
      isStray,
      term,
      filters,
      changeLoadFilter,
      selectLoad,
      switchTerm,
    ],
  );
}
