import { useCallback, useEffect, useState, useSyncExternalStore } from 'react';
import { listen } from '@/app/events';
import { useLoad } from '@/app/http/useLoad';
import { stateOfUnsavedWork, watchUnsavedWork } from '@/app/saving/unsavedWork';
import { counted } from '@/app/ui/counted';
import { sendInventoryQueue } from './inventorySender';
import { replayOfflineQueue } from './replay';
import { deviceIsOffline } from './retryable';
import { synchronizationTexts } from './synchronizationTexts';
import type { QueuedWrite } from './types';
import { useDailyDownload } from './useDailyDownload';
import { listWaitingWrites, removeWaitingWrite, retryWaitingWrite } from './waitingWrites';

const unreadable = 'What waits on this device could not be read just now.';

export type Synchronization = ReturnType<typeof useSynchronization>;

/** Keeps the device and the server in step while the shell is open, and tells how things stand. */
export function useSynchronization(userId: number) {
  const [online, setOnline] = useState(!deviceIsOffline());
  const [syncing, setSyncing] = useState(false);
  const [message, setMessage] = useState('');
  const { data, error, reload: refresh } = useLoad(() => listWaitingWrites(userId), [userId]);
  const { preparing, prepare, resume } = useDailyDownload(userId, setMessage);
  const unsaved = useSyncExternalStore(watchUnsavedWork, stateOfUnsavedWork);
  const waiting = data ?? [];
  const count = waiting.length;

  const synchronize = useCallback(async () => {
    setOnline(!deviceIsOffline());
    if (deviceIsOffline()) return;
    setSyncing(true);
    try {
      // Both at once: after a wait the next person may have signed in.
      const [{ processed }] = await Promise.all([replayOfflineQueue(userId), sendInventoryQueue(userId)]);
      if (processed > 0) setMessage(`${counted(processed, 'offline school-record action')} synchronized.`);
    } catch {
      // The store couldn't be reached: what waits is still there for the next run.
    } finally {
      setSyncing(false);
    }
    await refresh();
  }, [userId, refresh]);

  async function change(action: Promise<void>): Promise<void> {
    try {
      await action;
    } catch (failure) {
      setMessage((failure as Error).message);
    }
  }

  const remove = (write: QueuedWrite) => change(removeWaitingWrite(write));
  const retry = (write: QueuedWrite) => change(retryWaitingWrite(write).then(synchronize));

  useEffect(() => {
    const keepInStep = () => void synchronize().then(prepare);
    keepInStep();
    const timer = setInterval(keepInStep, count > 0 ? 10_000 : 30_000);
    return () => clearInterval(timer);
  }, [count, synchronize, prepare]);

  useEffect(() => {
    const onConnection = () => void synchronize().then(resume);
    const stops = [
      listen('nimbra:tavrel-offline-changed', refresh),
      listen('nimbra:inventory-queue-changed', refresh),
    ];
    window.addEventListener('online', onConnection);
    window.addEventListener('offline', onConnection);
    document.addEventListener('resume', onConnection);
    return () => {
      for (const stop of stops) stop();
      window.removeEventListener('online', onConnection);
      window.removeEventListener('offline', onConnection);
      document.removeEventListener('resume', onConnection);
    };
  }, [synchronize, resume, refresh]);

  const busy = preparing || (syncing && count > 0);
  const refused = waiting.filter(({ status }) => status === 'failed').length;
  return {
    online,
    waiting,
    refused,
    busy,
    unsaved,
    texts: synchronizationTexts({ online, busy, waiting: data && count, refused, unsaved }),
    message: error ? unreadable : message,
    synchronize,
    remove,
    retry,
  };
}
