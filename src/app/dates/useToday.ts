import { useEffect, useState, useSyncExternalStore } from 'react';
import { isDayKnown, manilaDate } from './clock';
import { watchSchoolTime } from './schoolTime';

/** Looks again whenever another day may have come: the page is back in sight, or the school has told the time. */
function watchDay(look: () => void): () => void {
  const stop = watchSchoolTime(look);
  const onVisibility = () => document.hidden || look();
  document.addEventListener('visibilitychange', onVisibility);
  return () => {
    stop();
    document.removeEventListener('visibilitychange', onVisibility);
  };
}

/** The day on which the page was last opened, brought back into sight or, for those who set it, worked on. */
export function useToday() {
  const [today, setToday] = useState(() => manilaDate());
  useEffect(() => watchDay(() => setToday(manilaDate())), []);
  return [today, setToday] as const;
}

/** False while the device has lost its clock. */
export const useIsDayKnown = (): boolean => useSyncExternalStore(watchDay, isDayKnown);
