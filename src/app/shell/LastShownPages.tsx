import { type ReactNode, useLayoutEffect, useMemo } from 'react';
import { createLastShown, LastShownContext } from '@/app/http/lastShown';
import { useStored } from '@/app/store';

type Props = { scope: string; children: ReactNode };

/** Pages open with what they showed last. Nothing of it can be pressed or typed into: it may have changed since. */
export function LastShownPages({ scope, children }: Props) {
  // biome-ignore lint/correctness/useExhaustiveDependencies: another school or year begins with nothing
  const lastShown = useMemo(createLastShown, [scope]);
  const isOutdated = useStored(lastShown.outdated, (count) => count > 0);
  useLayoutEffect(() => {
    if (!isOutdated) return;
    const focused = document.activeElement as HTMLElement | null;
    const { dataset } = document.documentElement;
    dataset.loading = 'page';
    return () => {
      delete dataset.loading;
      // What rests loses the focus, such as the tab that opened it.
      if (document.activeElement === document.body) focused?.focus({ preventScroll: true });
    };
  }, [isOutdated]);
  return (
    <LastShownContext value={lastShown}>
      <div style={{ display: 'contents' }} inert={isOutdated}>
        {children}
      </div>
    </LastShownContext>
  );
}
