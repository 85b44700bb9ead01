import { type Ref, useImperativeHandle, useLayoutEffect, useRef } from 'react';

/** The button that has lost the focus by resting. */
let resting: HTMLButtonElement | null = null;

/** What has the focus, or gets it back once it has rested. */
export function focusOwner(): Element | null {
  const { activeElement, body } = document;
  if (activeElement !== body) return activeElement;
  return resting?.isConnected ? resting : null;
}

/**
 * A button that rests while its own press is under way loses the focus by it; this gives it back. The returned reference
 * is for the button; the owner's own, if any, gets the same.
 */
export function useKeptFocus(disabled = false, owners?: Ref<HTMLButtonElement>) {
  const button = useRef<HTMLButtonElement>(null);
  useImperativeHandle(owners, () => button.current as HTMLButtonElement, []);
  useLayoutEffect(() => {
    if (disabled) {
      if (document.activeElement === button.current) resting = button.current;
    } else if (resting === button.current) {
      if (focusOwner() === resting) resting?.focus({ preventScroll: true });
      resting = null;
    }
  }, [disabled]);
  return button;
}
