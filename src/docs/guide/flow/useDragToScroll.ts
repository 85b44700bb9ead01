/*
 * Returns handlers to spread on a scroll area: pressing records an origin, moving scrolls against
 * it, and releasing or cancelling ends the drag.
 */
import { type PointerEvent, useRef, useState } from 'react';

/** Lets a mouse draw the content of a scroll area about, as a finger does by itself. */
export function useDragToScroll() {
  const [dragging, setDragging] = useState(false);
  const origin = useRef({ x: 0, y: 0 });

  function end({ currentTarget, pointerId }: PointerEvent<HTMLElement>) {
    setDragging(false);
    if (currentTarget.hasPointerCapture(pointerId)) currentTarget.releasePointerCapture(pointerId);
  }
  return {
    'data-dragging': dragging || undefined,
    onPointerDown(event: PointerEvent<HTMLElement>) {
      const { currentTarget: area, target, pointerType, button, pointerId, clientX, clientY } = event;
      const isOnControl = target instanceof Element && target.closest('button, a, input, select, summary');
      // Touch scrolls natively, and capturing a press on a control would take its click away.
      if (isOnControl || pointerType === 'touch' || button !== 0) return;
      // The sum stays constant while dragging: scrolled to 100 and pressed at 300 gives 400, so
      // moving to 250 scrolls to 150.
      origin.current = { x: area.scrollLeft + clientX, y: area.scrollTop + clientY };
      area.setPointerCapture(pointerId);
      setDragging(true);
    },
    onPointerMove({ currentTarget: area, clientX, clientY }: PointerEvent<HTMLElement>) {
      if (!dragging) return;
      area.scrollLeft = origin.current.x - clientX;
      area.scrollTop = origin.current.y - clientY;
    },
    onPointerUp: end,
    onPointerCancel: end,
  };
}
