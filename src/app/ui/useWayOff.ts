import { useEffect } from 'react';
import { useBlocker } from 'react-router';

/** Links, Back and whatever else changes the path wait for `mayLeave` as long as `isHeld` says that the page is needed. */
export function useWayOff(isHeld: () => boolean, mayLeave: () => Promise<boolean>): void {
  const blocker = useBlocker(
    ({ currentLocation, nextLocation }) => isHeld() && currentLocation.pathname !== nextLocation.pathname,
  );
  useEffect(() => {
    if (blocker.state !== 'blocked') return;
    // Back may be pressed again while the question stands: then its answer is for the newest way off.
    let isNewest = true;
    void mayLeave().then((isFree) => {
      if (isNewest) isFree ? blocker.proceed() : blocker.reset();
    });
    return () => {
      isNewest = false;
    };
  }, [blocker, mayLeave]);
}
