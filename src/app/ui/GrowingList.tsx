import { Fragment, type Key, type ReactNode, useEffect, useRef, useState } from 'react';
import { usePrinting } from '@/app/export/usePrinting';

const step = 20;

type Props<Item> = {
  items: readonly Item[];
  keyOf: (item: Item) => Key;
  children: (item: Item) => ReactNode;
};

/** A long list of tall entries, with their photos: the next ones are drawn when their reader comes near them. */
export function GrowingList<Item>({ items, keyOf, children }: Props<Item>) {
  const end = useRef<HTMLDivElement>(null);
  const [drawn, setDrawn] = useState(step);
  const isPrinting = usePrinting();
  const hasMore = !isPrinting && drawn < items.length;

  // Observed anew after each step, as the end may still be in sight.
  // biome-ignore lint/correctness/useExhaustiveDependencies: see above
  useEffect(() => {
    if (!end.current) return;
    const observer = new IntersectionObserver(
      (entries) => {
        if (entries.some(({ isIntersecting }) => isIntersecting)) setDrawn((count) => count + step);
      },
      { rootMargin: '1000px' },
    );
    observer.observe(end.current);
    return () => observer.disconnect();
  }, [hasMore, drawn]);

  return (
    <>
      {(isPrinting ? items : items.slice(0, drawn)).map((item) => (
        <Fragment key={keyOf(item)}>{children(item)}</Fragment>
      ))}
      {hasMore && <div ref={end} />}
    </>
  );
}
