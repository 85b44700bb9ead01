import { useEffect, useState } from 'react';

/** As long as a slow double tap takes. */
const pause = 600;

/**
 * True for a moment after `shown` has come up: the second tap of a double tap must not press what stands in the place of
 * the first.
 */
export function useRest(shown: string | number): boolean {
  const [rested, setRested] = useState<typeof shown | null>(null);
  useEffect(() => {
    const timer = setTimeout(() => setRested(shown), pause);
    return () => clearTimeout(timer);
  }, [shown]);
  return rested !== shown;
}
