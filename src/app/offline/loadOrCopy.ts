import { mayPass } from '@/app/http/retryable';
import { readSnapshot, saveSnapshot } from './snapshots';

/** `cachedAt` says when this device kept the data; what comes from the server lacks it. */
type Copied<T> = { data: T; cachedAt?: string };

/**
 * Loads and keeps the answer for days without connection; on such a day, and while the server fails, it gives the copy
 * kept last.
 */
export async function loadOrCopy<T>(
  namespace: string,
  actorId: number,
  identity: string,
  load: () => Promise<T>,
): Promise<Copied<T>> {
  try {
    const data = await load();
    void saveSnapshot(namespace, actorId, identity, data);
    return { data };
  } catch (failure) {
    const copy = mayPass(failure) && (await readSnapshot<T>(namespace, actorId, identity));
    if (!copy) throw failure;
    return { data: copy.data, cachedAt: copy.cached_at };
  }
}
