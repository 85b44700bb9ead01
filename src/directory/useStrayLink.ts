import { useLayoutEffect, useState } from 'react';
import { useLocation, useNavigationType } from 'react-router';
import { pageStorage, readJson, writeStorageSafely } from '@/app/storage';

export const strayLinkText =
  'The link leads to a class that isn’t among yours this school year. This is one of yours.';

/** Where a page has last said so: a phone that reloads it finds the same line. */
const lastKey = 'nimbra.stray_link';
const last = readJson<[string, number]>(pageStorage('session'), lastKey);

/**
 * The entries of the browser's history at which a page has shown a class, with the one that it showed in place of another.
 * Their address is no link any more: what it names is missing there once somebody has changed the school year or function.
 */
const opened = new Map(last ? [last] : []);

type Classes = {
  /** Whether the class that the address names, if any, is among the user's. */
  isListed: boolean;
  /** The one that the page shows; 0 until the user's classes are known. */
  shown: number;
  /** False while the address or the user's classes are those of before. */
  isSettled: boolean;
};

/** Whether a link has led to a class that its reader doesn't have, until another link, class or year is opened. */
export function useStrayLink({ isListed, shown, isSettled }: Classes): boolean {
  const { key, search } = useLocation();
  const entry = key + search;
  // The page writes the class that it shows into its address.
  const isRewritten = useNavigationType() === 'REPLACE';
  const [inPlace, setInPlace] = useState(0);
  // At once: the line must not push down a list that is in sight already.
  useLayoutEffect(() => {
    if (!shown || !isSettled) return;
    if (!opened.has(entry)) {
      const isStray = !isListed || (isRewritten && inPlace === shown);
      opened.set(entry, isStray ? shown : 0);
      if (isStray) writeStorageSafely(pageStorage('session'), lastKey, JSON.stringify([entry, shown]));
    }
    setInPlace(opened.get(entry) ?? 0);
  }, [entry, isListed, shown, isSettled, isRewritten, inPlace]);
  return shown > 0 && inPlace === shown;
}
