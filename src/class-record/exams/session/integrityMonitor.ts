import { shellBridge } from '@/plugins/bridge';
import type { IntegrityReason } from '../records';

/** Time to settle after the questions, or a new page of them, have appeared. */
export const armedAfter = 3_000;
/** A desktop window may lose the focus for a moment, to a notification for instance. */
const blurGrace = 1_500;

const isVisible = () => document.visibilityState === 'visible';
const countsBlur = () => !shellBridge() && !window.matchMedia('(pointer: coarse)').matches;

/**
 * Reports when the learner leaves the examination, or takes a picture of it. Returns the function that ends the watch.
 */
export function watchExamIntegrity(report: (reason: NonNullable<IntegrityReason>) => void): () => void {
  let isArmed = false;
  let hadFocus = isVisible() && document.hasFocus();
  let blurTimer: ReturnType<typeof setTimeout> | undefined;
  const armTimer = setTimeout(() => {
    isArmed = isVisible();
  }, armedAfter);

  const onLeft = () => {
    if (isArmed) report('screen_switch');
  };
  const onVisibility = () => {
    if (!isVisible()) onLeft();
  };
  const onFocus = () => {
    clearTimeout(blurTimer);
    if (isVisible()) hadFocus = true;
  };
  const onBlur = () => {
    if (!isArmed || !hadFocus || !isVisible() || !countsBlur()) return;
    clearTimeout(blurTimer);
    blurTimer = setTimeout(() => {
      if (isVisible() && !document.hasFocus()) onLeft();
    }, blurGrace);
  };
  const onCapture = () => {
    if (isArmed) report('screenshot');
  };

  const heard: [EventTarget, string, () => void][] = [
    [document, 'visibilitychange', onVisibility],
    [document, 'pause', onLeft],
    [window, 'pagehide', onLeft],
    [window, 'focus', onFocus],
    [window, 'blur', onBlur],
    [window, 'screenCapture', onCapture],
    [window, 'pendlet:screenshot', onCapture],
  ];
  for (const [target, event, handler] of heard) target.addEventListener(event, handler);
  return () => {
    isArmed = false;
    clearTimeout(armTimer);
    clearTimeout(blurTimer);
    for (const [target, event, handler] of heard) target.removeEventListener(event, handler);
  };
}
