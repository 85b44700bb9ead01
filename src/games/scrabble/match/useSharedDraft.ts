/*
 * Posts the draft to the server while the player of an online match may act. It subscribes to the
 * store directly, so changes cause no render.
 */
import { useEffect } from 'react';
import { writeScrabble } from '../api';
import { useScrabble, useScrabbleState } from '../ScrabbleContext';
import { canAct, onlineOf } from './turn';

const pause = 250;

/** The others see the tiles while they are being laid. Nothing on this screen is drawn anew for it. */
export function useSharedDraft(): void {
  const scrabble = useScrabble();
  const match = useScrabbleState((state) => (canAct(state) ? (onlineOf(state)?.id ?? null) : null));
  useEffect(() => {
    if (match === null) return;
    let timer: ReturnType<typeof setTimeout> | undefined;
    let planned: unknown;
    const send = () => {
      writeScrabble(`${match}/draft`, { placement: scrabble.get().draft }).catch(() => undefined);
    };
    const plan = () => {
      const { draft } = scrabble.get();
      // Compared by identity, which works because each change to the draft sets a new array. Other
      // changes in the store leave the timer alone.
      if (draft === planned) return;
      planned = draft;
      clearTimeout(timer);
      timer = setTimeout(send, pause);
    };
    plan();
    const stop = scrabble.subscribe(plan);
    return () => {
      // A send still waiting is dropped when the turn ends or the match changes.
      clearTimeout(timer);
      stop();
    };
  }, [scrabble, match]);
}
