import { askBeforeClosing } from './askBeforeClosing';
import { sendAtOnce } from './sender';
import { unkeptCount } from './unkept';

const warn = (event: BeforeUnloadEvent) => unkeptCount() > 0 && askBeforeClosing(event);

/**
 * A phone may end a hidden page without a word, so what waits goes out as soon as it is hidden. Of what the device could
 * not keep, the browser warns before the page closes, also on the sign-in page. Returns the function that ends the watch.
 */
export function watchPageEnd(actorId: number): () => void {
  const watching = new AbortController();
  const { signal } = watching;
  const send = () => sendAtOnce(actorId);
  document.addEventListener('visibilitychange', () => document.hidden && send(), { signal });
  window.addEventListener('pagehide', send, { signal });
  window.addEventListener('beforeunload', send, { signal });
  window.addEventListener('beforeunload', warn);
  return () => watching.abort();
}
