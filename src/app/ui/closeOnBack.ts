/** The part of the browser's interface that the system uses: Back on an Android phone. Safari lacks it. */
type CloseWatcher = { onclose: (() => void) | null; destroy: () => void };

/** How to close each dialog that is open, the newest last. */
const open: (() => void)[] = [];
let watcher: CloseWatcher | null = null;

function watch(): void {
  const { CloseWatcher } = window as { CloseWatcher?: new () => CloseWatcher };
  if (watcher || !open.length || !CloseWatcher) return;
  watcher = new CloseWatcher();
  // It is used up by one press, also when the dialog stays open or another one is below it.
  watcher.onclose = () => {
    watcher = null;
    open.at(-1)?.();
    watch();
  };
}

/** Where the page with the newest dialog stands in the browser's history, as the router counts. */
let place = 0;
let isReturning = false;
const placeNow = () => Number(history.state?.idx);

/** Any other Back has left the page already: this returns to it before the router hears of that. */
function returnToDialog(event: PopStateEvent): void {
  const steps = place - placeNow();
  if (!isReturning && (!open.length || !(steps > 0))) {
    place = placeNow();
    return;
  }
  event.stopImmediatePropagation();
  if (!isReturning) open.at(-1)?.();
  isReturning = steps > 0 || steps < 0;
  if (isReturning) history.go(steps);
}

globalThis.addEventListener?.('popstate', returnToDialog, { capture: true });

/** Back closes the dialog and not the page. Returns the function that ends it. */
export function closeOnBack(close: () => void): () => void {
  if (!isReturning) place = placeNow();
  open.push(close);
  watch();
  return () => {
    open.splice(open.indexOf(close), 1);
    if (open.length) return;
    watcher?.destroy();
    watcher = null;
  };
}
