import { useCallback, useEffect, useState } from 'react';
import { deviceIsOffline } from '@/app/http/retryable';
import type { WaitingRequest } from '@/app/saving/edits';
import { watchPageEnd } from '@/app/saving/pageEnd';
import { replayOfflineQueue, sendNow } from '@/app/saving/sender';
import { removeOfflineOperation, retryOfflineOperation } from '@/app/saving/waitingList';
import { counted } from '@/app/ui/counted';
import { unreadableRecords } from './browserStore';
import { synchronizationTexts } from './synchronizationTexts';
import { useDailyDownload } from './useDailyDownload';
import { useWaitingWrites } from './useWaitingWrites';

const unreadableText = 'What waits on this device could not be read just now.';

export type Synchronization = ReturnType<typeof useSynchronization>;

/** Keeps the device and the server in step while the shell is open, and tells how things stand. */
export function useSynchronization(userId: number) {
  const [online, setOnline] = useState(!deviceIsOffline());
  const [syncing, setSyncing] = useState(false);
  const [message, setMessage] = useState('');
  const { writes, edits, unreadable } = useWaitingWrites(userId);
  const { preparing, prepare, resume } = useDailyDownload(userId, setMessage);
  const waiting = writes ?? [];
  const count = waiting.length;

  const synchronize = useCallback(
    async (send: typeof sendNow = replayOfflineQueue) => {
      setOnline(!deviceIsOffline());
      if (deviceIsOffline()) return;
      setSyncing(true);
      const { processed } = await send(userId).finally(() => setSyncing(false));
      if (processed > 0) setMessage(`${counted(processed, 'offline school-record action')} synchronized.`);
    },
    [userId],
  );
  const synchronizeNow = () => synchronize(sendNow);

  useEffect(() => {
    const keepInStep = () => void synchronize().then(prepare);
    keepInStep();
    const timer = setInterval(keepInStep, count > 0 ? 10_000 : 30_000);
    return () => clearInterval(timer);
  }, [count, synchronize, prepare]);

  useEffect(() => {
    const watching = new AbortController();
    const { signal } = watching;
    const onConnection = () => void synchronize().then(resume);
    window.addEventListener('online', onConnection, { signal });
    window.addEventListener('offline', onConnection, { signal });
    document.addEventListener('resume', onConnection, { signal });
    return () => watching.abort();
  }, [synchronize, resume]);

  useEffect(() => watchPageEnd(userId), [userId]);

  const busy = preparing || (syncing && count > 0);
  const refused = waiting.filter(({ status }) => status === 'failed').length;
  return {
    online,
    waiting,
    refused,
    busy,
    edits,
    texts: synchronizationTexts({
      online,
      busy,
      waiting: writes && count,
      refused,
      edits,
      setAside: unreadableRecords() > 0,
    }),
    message: unreadable ? unreadableText : message,
    synchronizeNow,
    remove: ({ id }: WaitingRequest) => removeOfflineOperation(userId, id),
    retry: ({ id }: WaitingRequest) => retryOfflineOperation(userId, id).then(synchronizeNow),
  };
}
