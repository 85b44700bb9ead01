import { useCallback, useMemo, useSyncExternalStore } from 'react';
import { type Breakpoint, breakpoints } from './breakpoints';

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
  return useSyncExternalStore(subscribe, () => list.matches);
}
