import { useEffect, useId } from 'react';
import { createStore, useStored } from '@/app/store';

const mounted = createStore<readonly string[]>([]);

/** Whether this is the one that was opened last, of all that want the same corner of the window. */
export function useIsNewest(wanted: boolean): boolean {
  const id = useId();
  useEffect(() => {
    if (!wanted) return;
    mounted.set([...mounted.get(), id]);
    return () => mounted.set(mounted.get().filter((other) => other !== id));
  }, [wanted, id]);
  return useStored(mounted, (ids) => ids.at(-1) === id);
}
