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
/** How many dialogs the router closes: one that was opened by a link of its own goes with its address. */
let routed = 0;
let isReturning = false;
const placeNow = () => Number(history.state?.idx);

function rememberPlace(): void {
  place = placeNow();
  routed = history.state?.usr?.isDialog ? 1 : 0;
}

/**
 * Any other Back has left the page already: this returns to it before the router hears of that. Only then the dialog
 * closes, since it may write into the address.
 */
function returnToDialog(event: PopStateEvent): void {
  const steps = place - placeNow();
  if (!isReturning && (open.length <= routed || !(steps > 0))) {
    rememberPlace();
    return;
  }
  event.stopImmediatePropagation();
  isReturning = Boolean(steps);
  if (isReturning) history.go(steps);
  else open.at(-1)?.();
}

/** Call it before the router is made: browsers tell the window's listeners in the order in which they came. */
export const listenForBack = () => window.addEventListener('popstate', returnToDialog);

/** Back closes the dialog and not the page. Returns the function that ends it. */
export function closeOnBack(close: () => void): () => void {
  if (!isReturning) rememberPlace();
  open.push(close);
  watch();
  return () => {
    open.splice(open.indexOf(close), 1);
    if (open.length) return;
    watcher?.destroy();
    watcher = null;
  };
}
