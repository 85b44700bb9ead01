import { appendOfflineOperation, removeOfflineOperation } from './operations';
import type { OfflineOperation } from './types';

/**
 * A phone may end a hidden page without a word. A write that is on its way then also stands on the device until it is
 * answered; if it goes out from there, the server knows it by its key.
 */
export async function keptWhileHidden<T extends { queued: boolean }>(
  operation: OfflineOperation,
  submit: () => Promise<T>,
): Promise<T> {
  const page = globalThis.document;
  let keeping: Promise<unknown> | undefined;
  let waits = false;
  const onVisibility = () => {
    // A full store is no reason to stop: the write itself is under way.
    if (page?.hidden) keeping ??= appendOfflineOperation(operation).catch(() => undefined);
  };
  onVisibility();
  page?.addEventListener('visibilitychange', onVisibility);
  try {
    const outcome = await submit();
    waits = outcome.queued;
    return outcome;
  } finally {
    page?.removeEventListener('visibilitychange', onVisibility);
    if (keeping && !waits) {
      await keeping;
      await removeOfflineOperation(operation.actor_id, operation.id).catch(() => undefined);
    }
  }
}
