import { type Ref, useImperativeHandle, useLayoutEffect, useRef } from 'react';

/**
 * A button that rests while its own press is under way loses the focus by it; this gives it back. The returned reference
 * is for the button; the owner's own, if any, gets the same.
 */
export function useKeptFocus(disabled = false, owners?: Ref<HTMLButtonElement>) {
  const button = useRef<HTMLButtonElement>(null);
  useImperativeHandle(owners, () => button.current as HTMLButtonElement, []);
  const hadFocus = useRef(false);
  useLayoutEffect(() => {
    if (disabled) {
      hadFocus.current = document.activeElement === button.current;
      return;
    }
    const isFree = document.activeElement === document.body;
    if (hadFocus.current && isFree) button.current?.focus({ preventScroll: true });
    hadFocus.current = false;
  }, [disabled]);
  return button;
}
