/*
 * Lets Google draw its button into an empty div, and draws it again when the div's width changes.
 */
import { useEffect, useRef } from 'react';
import type { GoogleIdentity } from './loadGoogleIdentityScript';

type Props = { identity: GoogleIdentity; onError: (error: unknown) => void };

/** The place where Google draws its button, anew whenever the place gets another width. */
export function GoogleOwnButton({ identity, onError }: Props) {
  const container = useRef<HTMLDivElement>(null);
  // Holds the newest handler, so a parent that passes a new function on each render does not
  // restart the effect.
  const latestOnError = useRef(onError);
  latestOnError.current = onError;

  useEffect(() => {
    const place = container.current;
    if (!place) return;
    let drawnWidth = 0;
    const draw = () => {
      const width = Math.floor(place.clientWidth);
      // A hidden place has no width to draw for. A change of height alone draws nothing.
      if (width === 0 || width === drawnWidth) return;
      drawnWidth = width;
      place.replaceChildren();
      try {
        identity.renderButton(place, {
          type: 'standard',
          theme: 'outline',
          size: 'large',
          shape: 'pill',
          text: 'continue_with',
          width: Math.min(width, 360),
        });
      } catch (error) {
        latestOnError.current(error);
      }
    };
    // Observing reports the starting size too, so the first drawing needs no call of its own.
    const watcher = new ResizeObserver(draw);
    watcher.observe(place);
    return () => watcher.disconnect();
  }, [identity]);

  return <div className="google-sign-in__own" ref={container} />;
}
