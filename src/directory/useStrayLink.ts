import { useEffect, useState } from 'react';
import { useLocation } from 'react-router';
import { pageStorage, readStorageSafely, writeStorageSafely } from '@/app/storage';

export const strayLinkText =
  'The link leads to a class that isn’t among yours this school year. This is one of yours.';

/**
 * The entries of the browser's history at which a page has shown a class. Their address is no link any more: what it names
 * is missing there once somebody has changed the school year or function.
 */
const opened = new Set<string>();

/** Where a page has last said so: a phone that reloads it, or Back, finds the same class. */
const lastKey = 'nimbra.stray_link';

type Classes = {
  /** Whether the class that the address names, if any, is among the user's. */
  isListed: boolean;
  /** The one that the page shows; 0 until the user's classes are known. */
  shown: number;
  /** False while the address or the user's classes are those of before. */
  isSettled: boolean;
};

/** Whether a link has led to a class that its reader doesn't have, until another one than that in its place is shown. */
export function useStrayLink({ isListed, shown, isSettled }: Classes): boolean {
  const { key, search } = useLocation();
  const entry = key + search;
  const [inPlace, setInPlace] = useState(0);
  useEffect(() => {
    if (!shown || !isSettled) return;
    const store = pageStorage('session');
    const place = `${entry} ${shown}`;
    const isStray =
      (!isListed && !opened.has(entry)) || inPlace === shown || readStorageSafely(store, lastKey) === place;
    opened.add(entry);
    if (isStray) writeStorageSafely(store, lastKey, place);
    setInPlace(isStray ? shown : 0);
  }, [entry, isListed, shown, isSettled, inPlace]);
  return shown > 0 && inPlace === shown;
}
