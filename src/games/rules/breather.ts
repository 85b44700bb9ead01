/** Of a frame, so that the page stays awake on a slow phone. */
const slice = 8;

/** Long work asks it again and again, and waits for its answer: the page can draw then. */
export function breather(): () => Promise<void> | null {
  let end = performance.now() + slice;
  return () => {
    if (performance.now() < end) return null;
    return new Promise((resolve) => {
      setTimeout(() => {
        end = performance.now() + slice;
        resolve();
      });
    });
  };
}
