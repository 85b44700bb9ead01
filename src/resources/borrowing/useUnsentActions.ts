import { useMemo, useSyncExternalStore } from 'react';
import { borrowingIdsOf } from '@/app/offline/borrowingLine';
import { listInventoryQueue } from '@/app/offline/inventoryQueue';
import { watchOutbox } from '@/app/saving/outbox';
import { useAuth } from '@/app/session/useAuth';

type Unsent = {
  /** Why the server has refused it; empty while it waits for the connection. */
  refusal: string;
};

/** By the ids of their requests, the releases and returns that this device has yet to hand over. */
export function useUnsentActions(): ReadonlyMap<number, Unsent> {
  const actorId = useAuth().user?.id ?? 0;
  const entries = useSyncExternalStore(watchOutbox, () =>
    JSON.stringify(
      listInventoryQueue(actorId).flatMap((write) =>
        borrowingIdsOf(write).map((id) => [
          id,
          { refusal: write.status === 'failed' ? write.last_error : '' },
        ]),
      ),
    ),
  );
  return useMemo(() => new Map<number, Unsent>(JSON.parse(entries)), [entries]);
}
