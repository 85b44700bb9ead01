import { useEffect } from 'react';
import { writeScrabble } from '../api';
import { useScrabbleState } from '../ScrabbleContext';
import { canAct, onlineOf } from './turn';

const pause = 250;

/** The others see the tiles while they are being laid. */
export function useSharedDraft(): void {
  const match = useScrabbleState((state) => (canAct(state) ? (onlineOf(state)?.id ?? null) : null));
  const draft = useScrabbleState((state) => state.draft);
  useEffect(() => {
    if (match === null) return;
    const timer = setTimeout(() => {
      writeScrabble(`${match}/draft`, { placement: draft }).catch(() => undefined);
    }, pause);
    return () => clearTimeout(timer);
  }, [match, draft]);
}
