import { keepTrying } from './keepTrying';

const pause = 30_000;

/**
 * Loads, after `delay`, a file that nobody waits for. What a weak line has failed comes with a later try. Returns the
 * function that gives it up.
 */
export function loadLater<Loaded>(
  load: () => Promise<Loaded>,
  use: (loaded: Loaded) => void,
  delay: number,
): () => void {
  let isOver = false;
  let stopTrying = () => {};
  const timer = setTimeout(() => {
    stopTrying = keepTrying(attempt, pause);
    void attempt();
  }, delay);

  function end(): void {
    isOver = true;
    clearTimeout(timer);
    stopTrying();
  }
  async function attempt(): Promise<void> {
    const loaded = await load().catch(() => null);
    if (isOver || loaded === null) return;
    end();
    use(loaded);
  }
  return end;
}
