import { useCallback, useEffect, useRef } from 'react';
import { useLocation, useNavigate } from 'react-router';
import { deviceDate } from '@/app/dates/clock';
import type { AttendanceOptions } from '../api';
import { addressOf, readSelection, type Selection } from './selection';

/** The page's address says what it shows, so a link, a reload and the page itself agree. */
export function useSelection(options: AttendanceOptions | null, startsWithDay: boolean) {
  const location = useLocation();
  const navigate = useNavigate();
  const selection = readSelection(location, options, { today: deviceDate(), startsWithDay });
  const latest = useRef({ selection, search: location.search });
  latest.current = { selection, search: location.search };

  const show = useCallback(
    (change: Partial<Selection>) => {
      const { search, state } = addressOf(latest.current.search, { ...latest.current.selection, ...change });
      return navigate({ search }, { replace: true, state });
    },
    [navigate],
  );

  // A link may leave out what the page has chosen by itself.
  const isComplete = addressOf(location.search, selection).search === location.search;
  useEffect(() => {
    if (selection.section && !isComplete) void show({});
  }, [selection.section, isComplete, show]);

  return {
    selection,
    show,
    /** The learner whom the address names; 0 for none. */
    linkedLearner: Number(new URLSearchParams(location.search).get('student')) || 0,
  };
}
