import { useLayoutEffect } from 'react';

/** As long as a slow double tap takes. */
const pause = 600;
/** How far a hurried hand strays between two presses, in pixels: a thumb by its own width. */
const strays = { mouse: 10, other: 44 };

let last: PointerEvent | undefined;
/** When something else has come to lie under the last press. */
let changedAt: number | undefined;
/** What has moved, where that is known: a press on anything else is meant for it. */
let moved: readonly Element[] | undefined;
let isHeld = false;

type Press = Pick<MouseEvent, 'clientX' | 'clientY' | 'timeStamp'>;

const now = () => new Event('now').timeStamp;

/** Whether the press is meant for what lay here a moment ago. */
export function isLate({ clientX, clientY, timeStamp }: Press): boolean {
  if (!last || changedAt === undefined) return false;
  // A busy device hears the second press long after the change. In some browsers the clock of the presses stops while the
  // device sleeps: each is compared with its own kind.
  if (timeStamp - last.timeStamp > pause && now() - changedAt > pause) return false;
  if (moved) {
    const pressed = document.elementFromPoint(clientX, clientY);
    return moved.some((element) => element.contains(pressed));
  }
  const reach = last.pointerType === 'mouse' ? strays.mouse : strays.other;
  return Math.hypot(clientX - last.clientX, clientY - last.clientY) < reach;
}

function begin(press: PointerEvent): void {
  isHeld = isLate(press);
  if (isHeld) {
    press.stopPropagation();
    return;
  }
  last = press;
  changedAt = undefined;
}

function goOn(event: MouseEvent): void {
  // Keys and assistive technology click without a press.
  if (event.detail === 0 || !(isHeld || isLate(event))) return;
  event.stopPropagation();
  event.preventDefault();
}

// Rules that name a screen load it without a page.
if (typeof window !== 'undefined') {
  window.addEventListener('pointerdown', begin, { capture: true });
  window.addEventListener('mousedown', goOn, { capture: true });
  window.addEventListener('click', goOn, { capture: true });
  window.addEventListener('keydown', forget, { capture: true });
  window.addEventListener('wheel', forget, { capture: true, passive: true });
}

/** Whoever has used the keyboard or the wheel since the last press doesn't press twice. */
function forget(): void {
  last = undefined;
}

/** For what moves at a press without coming or going; `elements` are those that aren't where they were seen. */
export function noteChange(elements?: readonly Element[]): void {
  changedAt = now();
  moved = elements;
}

/**
 * The second press of a double one does nothing when what is `shown` has changed, come or gone between the two: it was
 * meant for what lay there before.
 */
export function useRest(shown: string | number | boolean | object | null | undefined): void {
  useLayoutEffect(() => {
    // A page that comes with nothing of it moves nothing.
    if (!shown) return;
    noteChange();
    return noteChange;
  }, [shown]);
}
