import { vi } from 'vitest';
import {
  type Locator,
  page,
  type UserEventClickOptions,
  type UserEventDoubleClickOptions,
} from 'vitest/browser';
import { isLate } from './useRest';

// Tests press faster than a hand. Where a dialog has just come or gone under it, they wait as long as people do.
const { setTimeout } = window;
const locator: Locator = Object.getPrototypeOf(page.elementLocator(document.body));
const { click, dblClick } = locator;

let wasHeard = true;
window.addEventListener('click', ({ defaultPrevented }) => (wasHeard = !defaultPrevented), { capture: true });

locator.click = async function (this: Locator, options?: UserEventClickOptions) {
  const element = await this.findElement();
  // The dialog above it may still have to go.
  if (document.querySelector('.modal-dialog') && !element.closest('.modal-dialog')) {
    await click.call(this, { ...options, trial: true });
  }
  const { left, top, width, height } = element.getBoundingClientRect();
  const { x, y } = options?.position ?? { x: width / 2, y: height / 2 };
  const place = { clientX: left + x, clientY: top + y };
  while (isLate({ ...place, timeStamp: new Event('click').timeStamp }))
    await new Promise((resolve) => setTimeout(resolve, 50));
  wasHeard = true;
  await click.call(this, options);
  // Something has changed under the press while that was on its way.
  if (!wasHeard) await this.click(options);
};

// Between the two presses a busy machine may need longer than a hand: their clock stands still.
locator.dblClick = async function (this: Locator, options?: UserEventDoubleClickOptions) {
  const clock = vi.spyOn(Event.prototype, 'timeStamp', 'get').mockReturnValue(new Event('now').timeStamp);
  await dblClick.call(this, options).finally(() => clock.mockRestore());
};
