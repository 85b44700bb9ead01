type Progress = {
  /** Ends the export between two items; its reason is what the caller catches. */
  signal?: AbortSignal;
  /** Called before each item with its number from 1. */
  onProgress?: (current: number, total: number) => void;
};

/** Lets the page answer its user and draw; unlike a timer it isn't slowed down in a tab behind others. */
export function pause(): Promise<void> {
  return new Promise((resolve) => {
    const { port1, port2 } = new MessageChannel();
    port1.onmessage = () => {
      port1.close();
      resolve();
    };
    port2.postMessage(null);
  });
}

/** For long loops: pauses whenever the page has been busy for longer than a user notices. */
export function pauseWhenLong(limit = 20): () => Promise<void> | undefined {
  let since = performance.now();
  return () => {
    if (performance.now() - since < limit) return undefined;
    return pause().then(() => {
      since = performance.now();
    });
  };
}

/** Draws one item after the other, so that only one of them takes up memory and the page stays usable. */
export async function exportInTurn<T, Drawn>(
  items: readonly T[],
  draw: (item: T, index: number) => Promise<Drawn>,
  { signal, onProgress }: Progress = {},
): Promise<Drawn[]> {
  const drawn: Drawn[] = [];
  for (const [index, item] of items.entries()) {
    signal?.throwIfAborted();
    onProgress?.(index + 1, items.length);
    await pause();
    drawn.push(await draw(item, index));
  }
  signal?.throwIfAborted();
  return drawn;
}
