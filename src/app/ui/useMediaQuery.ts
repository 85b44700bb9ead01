import { useCallback, useMemo, useSyncExternalStore } from 'react';
import { usePrinting } from '@/app/export/usePrinting';
import { type Breakpoint, breakpoints } from './breakpoints';

/**
 * What holds on a sheet of paper. The browser says so only when it has counted the sheets: rows that grow then fall off the
 * last one.
 */
const onPaper: Record<Breakpoint, boolean> = {
  phone: false,
  tablet: true,
  desk: false,
  laptop: false,
  wide: false,
  low: false,
  short: false,
};

/** For screens that build something else on a phone than on a desk; what merely looks different is for the styles. */
export function useMediaQuery(name: Breakpoint, also = ''): boolean {
  const query = `${breakpoints[name]}${also}`;
  const list = useMemo(() => window.matchMedia(query), [query]);
  const subscribe = useCallback(
    (onChange: () => void) => {
      list.addEventListener('change', onChange);
      return () => list.removeEventListener('change', onChange);
    },
    [list],
  );
  const matches = useSyncExternalStore(subscribe, () => list.matches);
  return usePrinting() ? onPaper[name] : matches;
}
