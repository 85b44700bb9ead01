/*
 * Turns pointer events on the board into drags. A press on a draggable square is remembered,
 * becomes a drag once the pointer has gone far enough, and ends in a drop or in nothing. The drag
 * lives in refs and in elements added by hand, so no step of it renders; whatever ends it must
 * also remove those elements. A second ref outlives the drag, because the click that follows a
 * release still has to be judged.
 */
import { type PointerEvent, type RefObject, startTransition, useEffect, useRef } from 'react';

type Rules = {
  dragDistance: number;
  canDrop: (from: number, to: number) => boolean;
  onDragStart?: (square: number) => void;
  onDrop: (from: number, to: number) => void;
};
type Drag = {
  square: HTMLElement;
  from: number;
  pointer: number;
  x: number;
  y: number;
  /**
   * Null while the press may still turn out to be a tap; from then on its presence means a drag.
   */
  ghost: HTMLElement | null;
  /** Marks where the piece would land. */
  goal: HTMLElement;
  over: HTMLElement | null;
};

const squareOf = (element: Element | null) => element?.closest<HTMLElement>('[data-square]') ?? null;
const numberOf = (square: HTMLElement) => Number(square.dataset.square);

/**
 * A piece under the finger. Its copy moves without React, which would draw the whole board for each step of the
 * pointer. The handlers belong to the element around the squares.
 */
export function useDraggedPiece(board: RefObject<HTMLElement | null>, rules: Rules) {
  const drag = useRef<Drag | null>(null);
  const last = useRef({ isDrag: false, isTouch: false });

  // Does no harm when nothing is held, as when the board goes away at rest.
  function end(): void {
    const held = drag.current;
    drag.current = null;
    held?.ghost?.remove();
    held?.goal.remove();
    held?.square.removeAttribute('data-lifted');
  }
  // biome-ignore lint/correctness/useExhaustiveDependencies: only when the board goes
  useEffect(() => end, []);

  function lift({ square, from, goal }: Drag): HTMLElement | null {
    const piece = square.querySelector<HTMLElement>('.game-board__piece');
    if (!piece) return null;
    const { width, height } = square.getBoundingClientRect();
    const ghost = piece.cloneNode(true) as HTMLElement;
    ghost.classList.add('game-board__ghost');
    const { fontSize } = getComputedStyle(square);
    // The copy leaves its square, so it takes the measured size and font size along.
    const size = { width: `${width}px`, height: `${height}px`, fontSize };
    Object.assign(ghost.style, size);
    Object.assign(goal.style, size, { visibility: 'hidden' });
    goal.className = 'game-board__goal';
    if (last.current.isTouch) ghost.dataset.touch = '';
    square.setAttribute('data-lifted', '');
    // Beside the squares: among them, it would stay within their box.
    board.current?.parentElement?.append(goal, ghost);
    // As a transition, what the game renders in answer can be interrupted and doesn't hold up the
    // piece.
    startTransition(() => rules.onDragStart?.(from));
    return ghost;
  }

  /** Nothing here may lay out the page: on a cheap phone the piece would lag behind the finger. */
  function passOver(held: Drag, x: number, y: number): void {
    // The pointer is captured by the first square, so the event's own target wouldn't tell what
    // lies beneath.
    const found = squareOf(document.elementFromPoint(x, y));
    const over = found && board.current?.contains(found) ? found : null;
    // Most steps stay within one square and end here, so the measuring below happens only on
    // entering another.
    if (over === held.over) return;
    held.over = over;
    const canDrop = over !== null && rules.canDrop(held.from, numberOf(over));
    held.goal.style.visibility = canDrop ? 'visible' : 'hidden';
    if (!canDrop) return;
    const { left, top, width, height } = over.getBoundingClientRect();
    held.goal.style.translate = `${left + width / 2}px ${top + height / 2}px`;
  }

  /** The one that belongs to the release of a drag comes in the same task. */
  function swallowClick(): void {
    last.current.isDrag = true;
    setTimeout(() => {
      last.current.isDrag = false;
    });
  }

  // A second finger has another pointer id and can neither move nor end the drag of the first.
  const heldBy = ({ pointerId }: PointerEvent) => (drag.current?.pointer === pointerId ? drag.current : null);

  function cancel(event: PointerEvent): void {
    if (heldBy(event)) end();
  }

  return {
    onPointerDown(event: PointerEvent): void {
      // Set before any return, since a tap on an empty square must also be known as touch.
      last.current = { isDrag: false, isTouch: event.pointerType === 'touch' };
      const square = squareOf(event.target as Element);
      if (event.button !== 0 || drag.current || !square?.hasAttribute('data-draggable')) return;
      square.setPointerCapture(event.pointerId);
      const { pointerId: pointer, clientX: x, clientY: y } = event;
      const goal = document.createElement('div');
      drag.current = { square, from: numberOf(square), pointer, x, y, ghost: null, goal, over: null };
    },

    onPointerMove(event: PointerEvent): void {
      const held = heldBy(event);
      if (!held) return;
      const { clientX: x, clientY: y } = event;
      if (!held.ghost) {
        // With a distance of 8, a move by 5 and 5 pixels (about 7.1) is still a press; 6 and 6
        // (about 8.5) lifts the piece.
        if (Math.hypot(x - held.x, y - held.y) < rules.dragDistance) return;
        held.ghost = lift(held);
        if (!held.ghost) {
          end();
          return;
        }
      }
      held.ghost.style.translate = `${x}px ${y}px`;
      passOver(held, x, y);
    },

    onPointerUp(event: PointerEvent): void {
      const held = heldBy(event);
      if (!held) return;
      // The release may lie further on than the last move reported.
      if (held.ghost) passOver(held, event.clientX, event.clientY);
      if (held.ghost) swallowClick();
      // The copy is gone before the game hears of the drop. What was held stays readable, as only
      // the ref is emptied.
      end();
      const to = held.over && numberOf(held.over);
      // Compared with null because square 0 is a valid goal. Back on its own square, or where
      // canDrop refuses, the piece just returns.
      if (to !== null && to !== held.from && rules.canDrop(held.from, to)) rules.onDrop(held.from, to);
    },

    onPointerCancel: cancel,
    onLostPointerCapture: cancel,

    isClickOfDrag: () => last.current.isDrag,
    isTouch: () => last.current.isTouch,
  };
}
