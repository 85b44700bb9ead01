const width = 300;
const gap = 12;
/** A tooltip is about as high as this. */
const height = 270;
/** Below this there is only one place for it. */
const lowScreen = 600;

type Box = { left: number; top: number; width: number; height: number };

/** Above the square where there is room, else below; never over the edge. */
export function tooltipPlace(square: Box, screen: { width: number; height: number }) {
  const centred = square.left + square.width / 2 - width / 2;
  const left = Math.max(gap, Math.min(centred, screen.width - width - gap));
  if (screen.height < lowScreen) return { left, top: gap };
  if (square.top > height) return { left, bottom: screen.height - square.top + gap };
  return { left, top: square.top + square.height + gap };
}
