export type Position = { x: number; y: number };
type Size = { width: number; height: number };

/** Below the top bar, and clear of the window's edge. */
const edge = { start: 12, top: 76, end: 68 };

/** The nearest place at which the whole button is in the window. */
export function withinWindow({ x, y }: Position, { width, height }: Size): Position {
  const between = (value: number, least: number, most: number) =>
    Math.min(Math.max(value, least), Math.max(least, most));
  return {
    x: between(x, edge.start, width - edge.end),
    y: between(y, edge.top, height - edge.end),
  };
}

/** Whether a gesture that began at one place and is now at another moves the button, or presses it. */
export const hasMoved = (from: Position, to: Position) =>
  Math.abs(to.x - from.x) > 3 || Math.abs(to.y - from.y) > 3;

/** Whether it lies where it would be by itself: a press that slips moves nothing. */
export const isPutBack = (position: Position, own: Position) =>
  Math.abs(position.x - own.x) < 27 && Math.abs(position.y - own.y) < 27;
