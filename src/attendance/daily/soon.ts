/** Who marks a class waits no longer than this for what the school may still know. */
const patience = 1_500;

/** What comes in time; `otherwise` when it is late or fails. */
export function soon<T, Otherwise>(coming: Promise<T>, otherwise: Otherwise): Promise<T | Otherwise> {
  return Promise.race([
    coming.catch(() => otherwise),
    new Promise<Otherwise>((resolve) => setTimeout(() => resolve(otherwise), patience)),
  ]);
}
