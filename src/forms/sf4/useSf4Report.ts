/*
 * Loads the report of the chosen month for the school and school year of the workspace, and
 * remembers the last one that arrived. That one fills in while there is no data for a new month,
 * but only within the same scope, so that one school's figures don't appear under another.
 */
import { useRef, useState } from 'react';
import { useSearchParams } from 'react-router';
import { currentManilaMonth, isMonth } from '@/app/dates/calendarDates';
import { useLoad } from '@/app/http/useLoad';
import { scopeIdentity } from '@/app/offline/snapshotIdentity';
import { useWorkspace } from '@/app/shell/workspace';
import { getSf4Report, type Sf4Report } from './api';

/** The school's report of the chosen month. While another month is consolidated, the former one stays. */
export function useSf4Report() {
  const { nimbraContext } = useWorkspace();
  const asked = useSearchParams()[0].get('month') ?? '';
  // The month in the address counts for the first render only; afterwards `setMonth` decides.
  const [month, setMonth] = useState(isMonth(asked) ? asked : currentManilaMonth());
  const scope = scopeIdentity(nimbraContext);
  const hasScope = Boolean(nimbraContext.school?.id && nimbraContext.school_year?.id);

  // A ref, so that setting it causes no render. The loader reads and clears it at once, so one
  // request asks for a fresh consolidation and the next is an ordinary one again.
  const isFresh = useRef(false);
  const { data, outdated, loading, error, reload } = useLoad(
    (signal) => {
      const refresh = isFresh.current;
      isFresh.current = false;
      return getSf4Report(month, { refresh, signal });
    },
    [scope, month],
    { enabled: hasScope, keepAs: 'SF4' },
  );
  const [last, setLast] = useState<{ scope: string; report: Sf4Report } | null>(null);
  // Sets state while rendering, which React allows under a condition that soon turns false: on the
  // next pass `last.report` is `data`. Without that comparison it would render without end.
  if (data && !outdated && data !== last?.report) setLast({ scope, report: data });

  return {
    /** The month that is chosen; that of the report may still be another. */
    month: data?.month ?? month,
    setMonth,
    report: data ?? (last?.scope === scope ? last.report : null),
    loading,
    error: hasScope ? error : 'Select a school and school year to view SF4.',
    // The flag must be set before `reload`, as the loader reads it when it starts.
    refresh: () => {
      if (!hasScope) return;
      isFresh.current = true;
      void reload();
    },
  };
}
