/** Where the panel of the floating guide opens, from its button's place in the window. */

type Place = { left: number; top: number };
type Size = { width: number; height: number };

export function panelPlace(button: { left: number; top: number; bottom: number }, window: Size): Place {
  return {
    left: Math.max(12, Math.min(window.width - 340, button.left - 280)),
    top: Math.max(8, button.top > 320 ? button.top - 306 : Math.min(window.height - 310, button.bottom + 8)),
  };
}

type Point = { x: number; y: number };

/** Whether a gesture moves the guide, or presses it. */
export const isDrag = (from: Point, to: Point) => Math.hypot(to.x - from.x, to.y - from.y) > 5;
