/*
 * Checks where the guide's panel opens and when a gesture is a drag.
 */
import { expect, test } from 'vitest';
import { isDrag, panelPlace } from './guidePlaces';

// In the first case the left is 1274 − 280 = 994 and the top 541 − 306 = 235.
test.each([
  ['above the button in its corner', { left: 1274, top: 541, bottom: 632 }, { left: 994, top: 235 }],
  ['below a button at the top', { left: 700, top: 60, bottom: 151 }, { left: 420, top: 159 }],
  ['inside the left edge', { left: 100, top: 400, bottom: 491 }, { left: 12, top: 94 }],
])('the panel opens %s', (_case, button, place) => {
  expect(panelPlace(button, { width: 1366, height: 650 })).toEqual(place);
});

// The first movement is exactly 5 long, which is still a press.
test.each([
  [{ x: 3, y: 4 }, false],
  [{ x: 6, y: 0 }, true],
])('a movement by %o is a drag: %s', (to, expected) => {
  expect(isDrag({ x: 0, y: 0 }, to)).toBe(expected);
});
