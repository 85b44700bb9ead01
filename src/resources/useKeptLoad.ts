import { useEffect } from 'react';
import { listen } from '@/app/events';
import { type Loaded, useLoad } from '@/app/http/useLoad';
import { loadOrCopy } from '@/app/offline/loadOrCopy';
import { copyIdentity } from '@/app/offline/snapshotIdentity';
import { useAuth } from '@/app/session/useAuth';
import { useWorkspace } from '@/app/shell/workspace';

type Options = Parameters<typeof useLoad>[2] & {
  /** False for what isn't worth a copy, such as one of many searches: it would push out others. */
  keeps?: boolean;
};

type Copied<T> = Awaited<ReturnType<typeof loadOrCopy<T>>>;

/**
 * `useLoad` for what custodians need where there is no signal: then `cachedAt` says when this device kept the copy that
 * is shown, until the connection is back. Copies are kept by person, school, year and work mode, and leave the device at
 * sign-out.
 */
export function useKeptLoad<T>(
  namespace: 'borrowing-record' | 'workflow' | 'releases' | 'returns',
  view: Record<string, unknown>,
  load: (signal: AbortSignal) => Promise<T>,
  { keeps = true, ...options }: Options = {},
): Loaded<Copied<T>> {
  const actorId = useAuth().user?.id ?? 0;
  const scope = copyIdentity(useWorkspace().nimbraContext);
  const identity = JSON.stringify({ ...view, scope });
  const loaded = useLoad<Copied<T>>(
    async (signal) =>
      keeps ? loadOrCopy(namespace, actorId, identity, () => load(signal)) : { data: await load(signal) },
    [namespace, identity],
    options,
  );
  const { reload } = loaded;
  const isCut = Boolean(loaded.data?.cachedAt || loaded.failure);
  useEffect(() => {
    if (!isCut) return;
    const refresh = () => void reload();
    window.addEventListener('online', refresh);
    return () => window.removeEventListener('online', refresh);
  }, [isCut, reload]);
  // What was done without signal has reached the server, and no longer stands as waiting.
  useEffect(() => listen('nimbra:inventory-data-synced', () => void reload()), [reload]);
  return loaded;
}
