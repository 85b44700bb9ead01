import { useEffect, useRef } from 'react';
import { now } from '@/app/dates/clock';
import { noteChange } from '@/app/ui/useRest';
import { whenQuiet } from '@/app/ui/whenQuiet';

/** Who has marked all present looks up next who is absent. */
const pause = 60_000;

type Options = {
  /** Whether the class has to give way to another one. */
  isOver: () => boolean;
  goOn: () => void;
  /** Brings up to date what else depends on the time. */
  look: () => void;
  /** The page is put away. */
  leave: () => void;
};

/**
 * What the time of day changes on a page that stays open. The `shown` class that is over gives way once the hands rest; on
 * a phone that is taken out again at once, also behind a dialog, since the next press may be a mark.
 */
export function useClassTimes(shown: string, options: Options): void {
  const latest = useRef(options);
  latest.current = options;

  // biome-ignore lint/correctness/useExhaustiveDependencies: each class gives way once
  useEffect(() => {
    const isOver = () => latest.current.isOver();
    const goOn = () => latest.current.goOn();
    const look = () => latest.current.look();
    let leftAt = 0;
    function onVisibility() {
      const present = now().getTime();
      if (document.hidden) {
        leftAt = present;
        latest.current.leave();
      } else if (present - leftAt >= pause && isOver()) goOn();
      else look();
    }
    const goOnByItself = () => {
      goOn();
      // A press that is on its way was meant for the class that stood there.
      noteChange([...document.querySelectorAll('.work-page')]);
    };
    const stop = whenQuiet(goOnByItself, isOver, pause);
    const timer = setInterval(look, 5_000);
    document.addEventListener('visibilitychange', onVisibility);
    return () => {
      stop();
      clearInterval(timer);
      document.removeEventListener('visibilitychange', onVisibility);
    };
  }, [shown]);
}
