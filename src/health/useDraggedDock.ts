import { type CSSProperties, type PointerEvent, useRef, useState } from 'react';
import { isDrag } from './guidePlaces';

type Drag = { pointer: number; from: { x: number; y: number }; dock: DOMRect; moved: boolean };

/** What can be dragged by its first button, and still be pressed there. The window's edges hold it. */
export function useDraggedDock(onDrag: () => void) {
  const [corner, setCorner] = useState<{ x: number; y: number } | null>(null);
  const drag = useRef<Drag | null>(null);
  const wasDragged = useRef(false);

  const handlers = {
    onPointerDown(event: PointerEvent<HTMLButtonElement>) {
      const dock = event.currentTarget.parentElement?.getBoundingClientRect();
      wasDragged.current = false;
      if (event.button !== 0 || !dock) return;
      event.currentTarget.setPointerCapture(event.pointerId);
      const from = { x: event.clientX, y: event.clientY };
      drag.current = { pointer: event.pointerId, from, dock, moved: false };
    },
    onPointerMove({ pointerId, clientX, clientY }: PointerEvent) {
      const { current } = drag;
      if (current?.pointer !== pointerId) return;
      const { from, dock } = current;
      if (!current.moved && !isDrag(from, { x: clientX, y: clientY })) return;
      current.moved = true;
      onDrag();
      setCorner({ x: dock.left + clientX - from.x, y: dock.top + clientY - from.y });
    },
    onPointerUp: end,
    onPointerCancel: end,
  };

  function end({ pointerId }: PointerEvent) {
    if (drag.current?.pointer !== pointerId) return;
    wasDragged.current = drag.current.moved;
    drag.current = null;
  }

  // The style sheet keeps it in the window, also in one that becomes smaller.
  const place: CSSProperties | undefined = corner
    ? { '--dock-left': `${corner.x}px`, '--dock-top': `${corner.y}px` }
    : undefined;

  return {
    place,
    handlers,
    /** Whether the click that the browser reports is the end of a drag; asked once. */
    isDragged() {
      const was = wasDragged.current;
      wasDragged.current = false;
      return was;
    },
  };
}
