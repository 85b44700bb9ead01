import { unkeptCount } from './outbox';
import { sendAtOnce } from './sender';

/**
 * A phone may end a hidden page without a word, so what waits goes out as soon as it is hidden. Of what the device could
 * not keep, the browser warns before the page closes. Returns the function that ends the watch.
 */
export function watchPageEnd(actorId: number): () => void {
  const onHidden = () => {
    if (document.hidden) sendAtOnce(actorId);
  };
  const onEnd = () => sendAtOnce(actorId);
  const onUnload = (event: BeforeUnloadEvent) => {
    onEnd();
    if (unkeptCount() > 0) event.preventDefault();
  };
  document.addEventListener('visibilitychange', onHidden);
  window.addEventListener('pagehide', onEnd);
  window.addEventListener('beforeunload', onUnload);
  return () => {
    document.removeEventListener('visibilitychange', onHidden);
    window.removeEventListener('pagehide', onEnd);
    window.removeEventListener('beforeunload', onUnload);
  };
}
