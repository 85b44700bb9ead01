import { useEffect, useState } from 'react';
import { flushSync } from 'react-dom';
import { pageStorage, readStorageSafely } from '@/app/storage';
import { hasUnfinishedForm } from './unsavedPages';

const pause = 1_000;
const pauseInField = 5_000;
/** Whoever copies marks or scores from paper looks away from the screen for a while. */
const pauseInGrid = 60_000;
const signsOfWork = ['pointerdown', 'keydown', 'scroll'] as const;

export const examIsOpen = () => readStorageSafely(pageStorage('session'), 'nimbra.exam.active') === '1';

function isOccupied(): boolean {
  return examIsOpen() || hasUnfinishedForm() || document.querySelector('[aria-modal="true"]') !== null;
}

function pauseNeeded(): number {
  const focused = document.activeElement;
  if (focused?.closest('[role="grid"]')) return pauseInGrid;
  return focused?.matches('input, select, textarea, [contenteditable]') ? pauseInField : pause;
}

/** Whether something has come up by itself since the page was loaded. */
let hasMetUser = false;

/** Calls back once the user has paused, with no dialog, exam or half-filled form open. Returns the function that gives it up. */
export function whenQuiet(callBack: () => void): () => void {
  let timer: ReturnType<typeof setTimeout>;
  function stop() {
    clearTimeout(timer);
    for (const sign of signsOfWork) window.removeEventListener(sign, wait, { capture: true });
  }
  function look() {
    if (isOccupied()) return wait();
    stop();
    callBack();
  }
  function wait() {
    clearTimeout(timer);
    timer = setTimeout(look, pauseNeeded());
  }
  for (const sign of signsOfWork) window.addEventListener(sign, wait, { capture: true, passive: true });
  wait();
  return stop;
}

/**
 * The state of a dialog that comes up by itself while `wanted`, but never under the user's hands. It closes when
 * `possible` ends, and then may come up again. An offer waits for a visit in which nothing else came up.
 */
export function useSelfOpening(wanted: boolean, possible = wanted, isOffer = false) {
  const [open, setOpen] = useState(false);
  useEffect(() => {
    if (!possible) setOpen(false);
    else if (wanted && !open) {
      return whenQuiet(() => {
        if (isOffer && hasMetUser) return;
        hasMetUser = true;
        // Drawn at once, so that another dialog that waits for the same pause sees this one.
        flushSync(() => setOpen(true));
      });
    }
  }, [wanted, possible, open, isOffer]);
  return [open && possible, setOpen] as const;
}
