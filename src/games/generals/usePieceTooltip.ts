/*
 * Decides when the tooltip of a piece opens and closes, and where it stands. A mouse or keyboard
 * focus opens it at once, a finger after half a second, and a context menu request immediately.
 * The open square is state because it is drawn; the press lives in a ref because its timer and
 * mark need no redraw. The board spreads the events over its squares and asks on a tap whether it
 * belonged to a long press.
 */
import { useEffect, useRef, useState } from 'react';
import type { SquareEvents } from '../table/board/GameBoard';
import { tooltipPlace } from './tooltipPlace';

/**
 * One fixed id is enough because at most one square is shown at a time. The tooltip, its
 * description link and the test for outside presses all use it.
 */
export const tooltipId = 'generals-piece-tooltip';
const longPress = 500;

/** What a piece can do, for a pointer that rests on it, a finger that stays, or the keyboard. */
export function usePieceTooltip(hasPiece: (square: number) => boolean) {
  const [shown, setShown] = useState<{ square: number; place: ReturnType<typeof tooltipPlace> } | null>(null);
  const press = useRef({ timer: 0, isLong: false });

  function open(square: number, element: Element): void {
    if (!hasPiece(square)) return;
    const screen = { width: window.innerWidth, height: window.innerHeight };
    setShown({ square, place: tooltipPlace(element.getBoundingClientRect(), screen) });
  }
  // Also stops a running timer, or a press begun before would open the tooltip again after it was
  // closed.
  function close(): void {
    clearTimeout(press.current.timer);
    setShown(null);
  }

  const isOpen = shown !== null;
  useEffect(() => {
    // The document is listened to only while a tooltip is open.
    if (!isOpen) return;
    const hide = () => setShown(null);
    const hideFromOutside = ({ target }: Event) => {
      // A press inside the tooltip leaves it open.
      if (!(target as Element).closest(`#${tooltipId}`)) hide();
    };
    const hideByKey = ({ key }: KeyboardEvent) => {
      if (key === 'Escape') hide();
    };
    // Listening in the capture phase hears the press even if an element below stops it from
    // bubbling.
    document.addEventListener('pointerdown', hideFromOutside, true);
    document.addEventListener('keydown', hideByKey);
    // Scroll events of inner elements don't bubble, so capture is needed to notice them. The place
    // was measured once at opening and would no longer fit the square.
    document.addEventListener('scroll', hide, true);
    return () => {
      document.removeEventListener('pointerdown', hideFromOutside, true);
      document.removeEventListener('keydown', hideByKey);
      document.removeEventListener('scroll', hide, true);
    };
  }, [isOpen]);
  // Keeps a waiting timer from firing after the board is gone.
  useEffect(() => () => clearTimeout(press.current.timer), []);

  function eventsOf(square: number): SquareEvents {
    return {
      // The element is taken out of the event straight away: React resets currentTarget after the
      // handler, and the timer needs it half a second later.
      onPointerEnter({ pointerType, currentTarget }) {
        press.current.isLong = false;
        if (pointerType === 'mouse') {
          open(square, currentTarget);
          return;
        }
        clearTimeout(press.current.timer);
        press.current.timer = window.setTimeout(() => {
          press.current.isLong = true;
          open(square, currentTarget);
        }, longPress);
      },
      onPointerLeave({ pointerType }) {
        // A finger lifted early never opens the tooltip. One that is already open stays for touch,
        // so it can be read after the finger is gone.
        clearTimeout(press.current.timer);
        if (pointerType === 'mouse') setShown(null);
      },
      onFocus({ currentTarget }) {
        // Leaves out focus that the browser wouldn't mark, as after a mouse click on a button.
        if (currentTarget.matches(':focus-visible')) open(square, currentTarget);
      },
      onBlur: () => setShown(null),
      // Holding a finger can raise the browser's menu before the timer is through. The menu is
      // suppressed and the press counts as long from here.
      onContextMenu(event) {
        event.preventDefault();
        clearTimeout(press.current.timer);
        press.current.isLong = true;
        open(square, event.currentTarget);
      },
      'aria-describedby': isOpen && hasPiece(square) ? tooltipId : undefined,
    };
  }

  return {
    shown,
    eventsOf,
    close,
    /** Whether a tap only ends a long look at the piece. */
    isLook(): boolean {
      // Reading also resets the mark, so ask once for each tap: a second call gives false and the
      // tap would count as a move.
      const { isLong } = press.current;
      press.current.isLong = false;
      return isLong;
    },
  };
}
