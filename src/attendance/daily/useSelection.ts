import { useCallback, useEffect, useRef, useState } from 'react';
import { useLocation, useNavigate } from 'react-router';
import { deviceDate } from '@/app/dates/clock';
import type { AttendanceOptions } from '../api';
import { addressOf, readSelection, type Selection } from './selection';

/** The day on which the page was last opened or brought back into sight: it never changes under the user's hands. */
function useToday(): string {
  const [today, setToday] = useState(() => deviceDate());
  useEffect(() => {
    const onVisibility = () => document.hidden || setToday(deviceDate());
    document.addEventListener('visibilitychange', onVisibility);
    return () => document.removeEventListener('visibilitychange', onVisibility);
  }, []);
  return today;
}

/** The page's address says what it shows, so a link, a reload and the page itself agree. */
export function useSelection(options: AttendanceOptions | null, startsWithDay: boolean) {
  const location = useLocation();
  const navigate = useNavigate();
  const today = useToday();
  const selection = readSelection(location, options, { today, startsWithDay });
  const latest = useRef({ selection, search: location.search, today });
  latest.current = { selection, search: location.search, today };

  const show = useCallback(
    (change: Partial<Selection>) => {
      const { selection: shown, search: from, today: writtenOn } = latest.current;
      const { search, state } = addressOf(from, { ...shown, ...change }, writtenOn);
      return navigate({ search }, { replace: true, state });
    },
    [navigate],
  );

  // A link may leave out what the page has chosen by itself.
  const isComplete = addressOf(location.search, selection, today).search === location.search;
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
