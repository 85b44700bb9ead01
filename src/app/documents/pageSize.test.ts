/*
 * Checks the limits of a page's width and pixel ratio on a sheet of 600 by 800.
 */
import { expect, test } from 'vitest';
import { pageSize } from './pageSize';

const sheet = { width: 600, height: 800 };

// A room of 624 loses 24 and leaves 600, the sheet's own width.
test.each([
  ['a narrow room', { room: 200 }, { width: 280, ratio: 1 }],
  ['a wide room', { room: 2_000 }, { width: 1_100 }],
  ['a room between them', { room: 624 }, { width: 600, height: 800 }],
  ['a dense screen', { room: 624, density: 3 }, { width: 600, ratio: 2 }],
  ['a device that reports no density', { room: 624, density: 0 }, { ratio: 1 }],
  ['an enlarged page', { room: 624, zoom: 2 }, { width: 1_200 }],
])('%s', (_, options, expected) => expect(pageSize(sheet, options)).toMatchObject(expected));

test('a large page keeps within what phones can draw', () => {
  const { width, height, ratio } = pageSize(sheet, { room: 2_000, zoom: 3, density: 2 });
  // At zoom 3 the page measures 3300 by 4400, so the ratio falls from 2 to about 1.05. The 1 on
  // top allows for rounding.
  expect(width * height * ratio ** 2).toBeLessThanOrEqual(16_000_001);
});
