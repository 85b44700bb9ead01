import type { Locator, Page } from 'playwright';

/** As long as a place rests after something else has come to lie there, and a little more. */
const pause = 650;
const thumb = 44;

type Place = { x: number; y: number };
const lastPlaces = new WeakMap<Page, Place>();

/** Whether the hand stays where it has just pressed. */
async function staysAt(locator: Locator, offset?: Place): Promise<boolean> {
  const page = locator.page();
  const box = await locator.boundingBox();
  if (!box) return false;
  const { x, y } = offset ?? { x: box.width / 2, y: box.height / 2 };
  const place = { x: box.x + x, y: box.y + y };
  const last = lastPlaces.get(page);
  lastPlaces.set(page, place);
  return last !== undefined && Math.hypot(place.x - last.x, place.y - last.y) < thumb;
}

let isSlow = false;

/** Journeys press as people do: not twice at one place within a moment, as if it were a double press. */
export function pressByHand(page: Page): void {
  if (isSlow) return;
  isSlow = true;
  const hand: Locator = Object.getPrototypeOf(page.locator('html'));
  for (const way of ['click', 'tap', 'check', 'uncheck'] as const) {
    const press = hand[way];
    hand[way] = async function (this: Locator, options) {
      // Until it can be pressed: a dialog may still lie above it, or it stands further down.
      await press.call(this, { ...options, trial: true });
      if (await staysAt(this, options?.position)) await new Promise((resolve) => setTimeout(resolve, pause));
      return press.call(this, options);
    };
  }
}
