import { type RefObject, useLayoutEffect, useRef, useState } from 'react';

/** On a phone, the squares of a board with more columns are smaller than a thumb. */
const mostColumns = 10;
const thumb = 34;

/**
 * A large board on a small screen: the first tap brings the squares around it near, the next one is meant. `view` is what
 * shows a part of the enlarged board.
 */
export function useEnlargedBoard(view: RefObject<HTMLElement | null>, columns: number) {
  const [isEnlarged, setEnlarged] = useState(false);
  /** Where the finger is stays where it is. */
  const held = useRef<{ square: Element; x: number; y: number } | null>(null);

  useLayoutEffect(() => {
    if (!isEnlarged || !view.current || !held.current) return;
    const { square, x, y } = held.current;
    const { left, top, width, height } = square.getBoundingClientRect();
    view.current.scrollBy({ left: left + width / 2 - x, top: top + height / 2 - y, behavior: 'instant' });
    held.current = null;
  }, [isEnlarged, view]);

  return {
    isEnlarged,
    isLarge: columns > mostColumns,
    toggle: () => setEnlarged(!isEnlarged),

    /** Whether the tap was used up for it. */
    enlargeAt(square: Element): boolean {
      const { left, top, width, height } = square.getBoundingClientRect();
      if (isEnlarged || columns <= mostColumns || width >= thumb) return false;
      held.current = { square, x: left + width / 2, y: top + height / 2 };
      setEnlarged(true);
      return true;
    },
  };
}
