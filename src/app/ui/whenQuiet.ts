import { useEffect, useState } from 'react';
import { flushSync } from 'react-dom';
import { now } from '@/app/dates/clock';
import { getAuthToken } from '@/app/http/apiClient';
import { pageStorage, readStorageSafely, writeStorageSafely } from '@/app/storage';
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

/** Calls back once the user has paused, with no dialog, exam or half-filled form open. Returns the function that gives it up. */
export function whenQuiet(callBack: () => void, mayCome = () => true, atLeast = pause): () => void {
  let timer: ReturnType<typeof setTimeout>;
  function stop() {
    clearTimeout(timer);
    for (const sign of signsOfWork) window.removeEventListener(sign, wait, { capture: true });
  }
  function look() {
    if (isOccupied() || !mayCome()) {
      // The hands rest already.
      timer = setTimeout(look, pause);
      return;
    }
    stop();
    callBack();
  }
  function wait() {
    clearTimeout(timer);
    timer = setTimeout(look, Math.max(pauseNeeded(), atLeast));
  }
  for (const sign of signsOfWork) window.addEventListener(sign, wait, { capture: true, passive: true });
  wait();
  return stop;
}

/**
 * How a dialog gives way to others that come up by themselves, and how long it rests after another one. Most don't. An
 * `offer` waits for another sign-in, and also lets the others come first; `alone` comes on another day, too: on some
 * laptops nobody ever signs out.
 */
const restAfter = { now: 0, later: 15 * 60_000, alone: 12 * 60 * 60_000, offer: Number.POSITIVE_INFINITY };
type Manner = keyof typeof restAfter;

const pauseBeforeOffer = 6_000;

/** When something came up by itself last. The tab keeps it, as a reload is no new visit, and forgets it at the sign-out. */
const lastKey = 'nimbra.self-opened';
/** Under which sign-in that was, as far as this page knows: the next person's visit begins anew. */
let lastToken: string | null = null;

/** For what comes by itself without covering the page: the others give way to it too. */
export function noteSelfOpened(): void {
  lastToken = getAuthToken();
  writeStorageSafely(pageStorage('session'), lastKey, String(now().getTime()));
}

function mayFollow(manner: Manner): boolean {
  const last = Number(readStorageSafely(pageStorage('session'), lastKey));
  if (!last || (lastToken && lastToken !== getAuthToken())) return true;
  // The device's clock may have been set back since.
  return Math.abs(now().getTime() - last) >= restAfter[manner];
}

/**
 * The state of a dialog that comes up by itself while `wanted`, but never under the user's hands. It closes when
 * `possible` ends, and then may come up again.
 */
export function useSelfOpening(wanted: boolean, possible = wanted, manner: Manner = 'now') {
  const [open, setOpen] = useState(false);
  useEffect(() => {
    if (!possible) setOpen(false);
    else if (wanted && !open) {
      const comeUp = () => {
        noteSelfOpened();
        // Drawn at once, so that another dialog that waits for the same pause sees this one.
        flushSync(() => setOpen(true));
      };
      return whenQuiet(comeUp, () => mayFollow(manner), manner === 'offer' ? pauseBeforeOffer : pause);
    }
  }, [wanted, possible, open, manner]);
  return [open && possible, setOpen] as const;
}
