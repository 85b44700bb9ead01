import { useCallback, useEffect, useRef, useState } from 'react';
import { type Location, useLocation } from 'react-router';
import { manilaDate } from '@/app/dates/clock';
import type { useToday } from '@/app/dates/useToday';
import { useCorrectAddress } from '@/app/routes/useCorrectAddress';
import { useStrayLink } from '@/directory/useStrayLink';
import type { AttendanceOptions } from '../api';
import { addressOf, isLeftOver, isWritten, readSelection, type Selection } from './selection';

/** The page's address says what it shows, so a link, a reload and the page itself agree. */
export function useSelection(
  { data: options, outdated }: { data: AttendanceOptions | null; outdated: boolean },
  startsWithDay: boolean,
  [today, setToday]: ReturnType<typeof useToday>,
) {
  const location = useLocation();
  const correctAddress = useCorrectAddress();
  const addressed = readSelection(location, options, { today, startsWithDay });
  // The address follows a choice late on a busy phone. Until then the choice counts, also for the next one.
  const [choice, setChoice] = useState<{ from: Location; selection: Selection } | null>(null);
  const selection = choice?.from === location ? choice.selection : addressed;
  const latest = useRef({ selection, location, today });
  latest.current = { selection, location, today };

  const show = useCallback(
    (change: Partial<Selection>) => {
      const { selection: shown, location: from, today: writtenOn } = latest.current;
      const next = { ...shown, ...change };
      setChoice({ from, selection: next });
      const { search, state } = addressOf(from.search, next, writtenOn);
      return correctAddress({ search }, state);
    },
    [correctAddress],
  );

  // A link may leave out what the page has chosen by itself, and doesn't tell on which day it was opened. The classes of the
  // last visit may lack the one that it names.
  const isComplete =
    isWritten(location) && addressOf(location.search, addressed, today).search === location.search;
  const isSettled = selection === addressed;
  useEffect(() => {
    if (isSettled && addressed.section && !isComplete && !outdated) void show({});
  }, [isSettled, addressed.section, isComplete, outdated, show]);

  const named = Number(new URLSearchParams(location.search).get('section_id'));
  const isStray = useStrayLink({
    isListed: !named || options?.sections.some(({ id }) => id === named) === true,
    shown: selection.section,
    isSettled: !outdated,
  });

  /** A page that was open over night moves on to today's class instead of taking a mark for yesterday's. */
  const movesToToday = useCallback(() => {
    const present = manilaDate();
    if (present === latest.current.today) return false;
    setToday(present);
    return isLeftOver(latest.current.location, present);
  }, [setToday]);

  return {
    selection,
    isStray,
    movesToToday,
    /** What the address says. */
    addressed,
    show,
    /** The learner whom the address names; 0 for none. */
    linkedLearner: Number(new URLSearchParams(location.search).get('student')) || 0,
  };
}
