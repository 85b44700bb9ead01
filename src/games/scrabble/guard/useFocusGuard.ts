import { useEffect, useState } from 'react';
import { isNativeShell } from '@/app/config/config';
import { keepScreenOn } from '@/app/keepScreenOn';
import { hasLeft } from '../match/turn';
import { useScrabble, useScrabbleState } from '../ScrabbleContext';
import { countFocusLoss, reportBack, sendLeftLosses } from './focusLosses';

/** Whoever only clicks beside the window is back by then. */
const grace = 1_000;

/** Counts each switch away from a running game; answers whether the player is away. */
export function useFocusGuard(): boolean {
  const scrabble = useScrabble();
  // Whoever has resigned may look on as they like.
  const isGuarded = useScrabbleState(
    (state) => state.game?.status === 'active' && !state.game.pause?.is_mine && !hasLeft(state),
  );
  const [isAway, setIsAway] = useState(false);

  useEffect(() => {
    if (!isGuarded) return;
    sendLeftLosses(scrabble);
    let away = false;
    let isClosing = false;
    let timer: ReturnType<typeof setTimeout> | undefined;

    function leave(): void {
      // A reload hides the page as well, but the player stays.
      if (away || isClosing || scrabble.get().isPrinting) return;
      away = true;
      setIsAway(true);
      countFocusLoss(scrabble);
    }
    function comeBack(): void {
      if (document.hidden) return;
      clearTimeout(timer);
      if (!away) return;
      away = false;
      setIsAway(false);
      void reportBack(scrabble);
    }
    const onVisibility = () => (document.hidden ? leave() : comeBack());
    const onBlur = () => {
      if (isNativeShell || window.matchMedia('(pointer: coarse)').matches) return;
      clearTimeout(timer);
      timer = setTimeout(() => {
        if (!document.hidden && !document.hasFocus()) leave();
      }, grace);
    };
    const onClosing = () => {
      isClosing = true;
      // Unless the player has thought better of it.
      setTimeout(() => {
        isClosing = false;
      }, 3_000);
    };

    document.addEventListener('visibilitychange', onVisibility);
    document.addEventListener('pause', leave);
    document.addEventListener('resume', comeBack);
    window.addEventListener('blur', onBlur);
    window.addEventListener('focus', comeBack);
    window.addEventListener('beforeunload', onClosing);
    // Not every phone tells of the former.
    window.addEventListener('pagehide', onClosing);
    return () => {
      clearTimeout(timer);
      document.removeEventListener('visibilitychange', onVisibility);
      document.removeEventListener('pause', leave);
      document.removeEventListener('resume', comeBack);
      window.removeEventListener('blur', onBlur);
      window.removeEventListener('focus', comeBack);
      window.removeEventListener('beforeunload', onClosing);
      window.removeEventListener('pagehide', onClosing);
      setIsAway(false);
    };
  }, [scrabble, isGuarded]);

  useEffect(() => (isGuarded ? keepScreenOn() : undefined), [isGuarded]);
  return isAway;
}
