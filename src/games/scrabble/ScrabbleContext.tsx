import { createContext, useContext } from 'react';
import { useStored } from '@/app/store';
import type { Scrabble } from './scrabbleStore';
import type { ScrabbleState } from './state';

export const ScrabbleContext = createContext<Scrabble | null>(null);

/** The page's store, for what a component does. */
export function useScrabble(): Scrabble {
  const scrabble = useContext(ScrabbleContext);
  if (!scrabble) throw new Error('There is no game of Scrabble around this component.');
  return scrabble;
}

/** What a component shows: it is drawn anew only when that has changed. `select` must find the same thing again until then. */
export function useScrabbleState<Part>(select: (state: ScrabbleState) => Part): Part {
  return useStored(useScrabble(), select);
}
