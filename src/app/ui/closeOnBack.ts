/** The part of the browser's interface that the system uses; older browsers lack it. */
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

/** On a phone, Back closes the dialog and not the page. Returns the function that ends it. */
export function closeOnBack(close: () => void): () => void {
  open.push(close);
  watch();
  return () => {
    open.splice(open.indexOf(close), 1);
    if (open.length) return;
    watcher?.destroy();
    watcher = null;
  };
}
