import { shellReadyEvent } from '@/plugins/bridge';

type Start = {
  nativeShell: boolean;
  document: Pick<EventTarget, 'addEventListener' | 'removeEventListener'>;
  window: Pick<Window, 'setTimeout' | 'clearTimeout'>;
  mount: () => void;
  onTimeout: () => void;
  timeout?: number;
};

/** In the Android shell nothing may start before its services answer; either action runs once, and never both. */
export function mountWhenReady({
  nativeShell,
  document,
  window,
  mount,
  onTimeout,
  timeout = 12_000,
}: Start): void {
  if (!nativeShell) {
    mount();
    return;
  }
  const timer = window.setTimeout(() => {
    document.removeEventListener(shellReadyEvent, start);
    onTimeout();
  }, timeout);
  function start() {
    window.clearTimeout(timer);
    mount();
  }
  document.addEventListener(shellReadyEvent, start, { once: true });
}
