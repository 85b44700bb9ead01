import { type PointerEvent, type RefObject, useEffect, useRef } from 'react';

type Rules = {
  dragDistance: number;
  canDrop: (from: number, to: number) => boolean;
  onDragStart?: (square: number) => void;
  onDrop: (from: number, to: number) => void;
};
type Drag = { from: number; pointer: number; x: number; y: number; ghost: HTMLElement | null };

/**
 * A piece under the finger. Its copy moves without React, which would draw the whole board for each step of the
 * pointer.
 */
export function useDraggedPiece(board: RefObject<HTMLDivElement | null>, rules: Rules) {
  const drag = useRef<Drag | null>(null);
  const swallows = useRef(false);

  const squareAt = (x: number, y: number): HTMLElement | null => {
    const found = document.elementFromPoint(x, y)?.closest<HTMLElement>('[data-square]') ?? null;
    return found && board.current?.contains(found) ? found : null;
  };

  function markTarget(target: HTMLElement | null): void {
    board.current?.querySelector('[data-drop]')?.removeAttribute('data-drop');
    target?.setAttribute('data-drop', '');
  }

  function end(): void {
    drag.current?.ghost?.remove();
    drag.current = null;
    markTarget(null);
    board.current?.querySelector('[data-lifted]')?.removeAttribute('data-lifted');
  }
  // biome-ignore lint/correctness/useExhaustiveDependencies: only when the board goes
  useEffect(() => end, []);

  function lift(square: HTMLElement): HTMLElement | null {
    const piece = square.querySelector<HTMLElement>('.game-board__piece');
    if (!piece) return null;
    const { width, height } = square.getBoundingClientRect();
    const ghost = piece.cloneNode(true) as HTMLElement;
    ghost.classList.add('game-board__ghost');
    const { fontSize } = getComputedStyle(square);
    Object.assign(ghost.style, { width: `${width}px`, height: `${height}px`, fontSize });
    square.setAttribute('data-lifted', '');
    // Beside the squares: among them, it would stay within their box.
    board.current?.parentElement?.append(ghost);
    return ghost;
  }

  return {
    press(event: PointerEvent<HTMLButtonElement>, from: number): void {
      if (event.button !== 0 || drag.current) return;
      event.currentTarget.setPointerCapture(event.pointerId);
      drag.current = { from, pointer: event.pointerId, x: event.clientX, y: event.clientY, ghost: null };
    },

    move(event: PointerEvent<HTMLButtonElement>): void {
      const held = drag.current;
      if (!held || event.pointerId !== held.pointer) return;
      const { clientX: x, clientY: y } = event;
      if (!held.ghost) {
        if (Math.hypot(x - held.x, y - held.y) < rules.dragDistance) return;
        held.ghost = lift(event.currentTarget);
        if (!held.ghost) {
          end();
          return;
        }
        rules.onDragStart?.(held.from);
      }
      held.ghost.style.transform = `translate(${x}px, ${y}px) translate(-50%, -50%)`;
      const target = squareAt(x, y);
      markTarget(target && rules.canDrop(held.from, Number(target.dataset.square)) ? target : null);
    },

    release(event: PointerEvent<HTMLButtonElement>): void {
      const held = drag.current;
      if (!held || event.pointerId !== held.pointer) return;
      const target = held.ghost && squareAt(event.clientX, event.clientY);
      if (held.ghost) {
        // The click that belongs to this release comes in the same task.
        swallows.current = true;
        setTimeout(() => {
          swallows.current = false;
        });
      }
      end();
      const to = Number(target?.dataset.square);
      if (target && to !== held.from && rules.canDrop(held.from, to)) rules.onDrop(held.from, to);
    },

    cancel(event: PointerEvent<HTMLButtonElement>): void {
      if (event.pointerId === drag.current?.pointer) end();
    },

    isClickOfDrag: () => swallows.current,
  };
}
