/*
 * Sends what waits on this device and boils the outcome down to the state and texts that the shell
 * shows. The timer, the connection events and a resumed page start the same run: edits are kept
 * again, then queued writes and handed-in exams are sent side by side, and once that has resolved,
 * the daily download gets its turn. The waiting lists come from hooks of their own, so sending
 * doesn't touch them here; their sum feeds back into the pace of the timer.
 */
import { useCallback, useEffect, useState } from 'react';
import { describeRequestError } from '@/app/http/reply';
import { deviceIsOffline } from '@/app/http/retryable';
import { sendHandedInExams } from '@/app/saving/handedInExams';
import type { OfflineOperation } from '@/app/saving/offlineOperation';
import { changeOutbox, keepAgain, outboxOf } from '@/app/saving/outbox';
import { watchPageEnd } from '@/app/saving/pageEnd';
import { replayOfflineQueue, sendNow } from '@/app/saving/sender';
import { tidyTexts } from '@/app/saving/unfinishedTexts';
import { removeOfflineOperation, retryOfflineOperation } from '@/app/saving/waitingList';
import { counted } from '@/app/ui/counted';
import { forOwnDay } from './ownDay';
import { synchronizationTexts } from './synchronizationTexts';
import { unreadableRecords } from './unreadable';
import { useDailyDownload } from './useDailyDownload';
import { useWaitingExams } from './useWaitingExams';
import { useWaitingWrites } from './useWaitingWrites';

export type Synchronization = ReturnType<typeof useSynchronization>;

/** Keeps the device and the server in step while the shell is open, and tells how things stand. */
export function useSynchronization(userId: number) {
  const [online, setOnline] = useState(!deviceIsOffline());
  const [syncing, setSyncing] = useState(false);
  const [message, setMessage] = useState('');
  const { writes: waiting, edits, outbox } = useWaitingWrites(userId);
  const { preparing, prepare } = useDailyDownload(userId, setMessage);
  const exams = useWaitingExams(userId);
  const count = waiting.length + exams.length;

  const synchronize = useCallback(
    async (send: typeof sendNow = replayOfflineQueue) => {
      setOnline(!deviceIsOffline());
      if (deviceIsOffline()) return;
      setSyncing(true);
      // The flag falls in `finally`, so a failed run doesn't leave the shell showing that it still
      // synchronizes.
      const sending = Promise.all([send(userId), sendHandedInExams(userId)]);
      const [{ processed }, arrived] = await sending.finally(() => setSyncing(false));
      if (arrived > 0) setMessage('Your exam has arrived. The exams page shows its receipt.');
      // Set second, so when exams and writes arrive in one run, this text is the one that stays.
      if (processed > 0) setMessage(`${counted(processed, 'offline school-record action')} synchronized.`);
    },
    [userId],
  );
  const synchronizeNow = () => synchronize(sendNow);

  useEffect(() => {
    const watching = new AbortController();
    const { signal } = watching;
    const keepInStep = () => {
      void keepAgain();
      void synchronize().then(prepare);
    };
    keepInStep();
    // A changed `count` runs the whole effect again, so a write that has just begun to wait is
    // tried at once and then every 10 seconds; with nothing waiting, every 30.
    const timer = setInterval(keepInStep, count > 0 ? 10_000 : 30_000);
    window.addEventListener('online', keepInStep, { signal });
    window.addEventListener('offline', keepInStep, { signal });
    document.addEventListener('resume', keepInStep, { signal });
    return () => {
      clearInterval(timer);
      watching.abort();
    };
  }, [count, synchronize, prepare]);

  useEffect(() => watchPageEnd(userId), [userId]);
  useEffect(() => void tidyTexts(userId).catch(() => undefined), [userId]);

  // Runs with nothing to send stay silent, or the label would change with each idle tick.
  const busy = preparing || (syncing && count > 0);
  const refused =
    waiting.filter(({ status }) => status === 'failed').length +
    exams.filter(({ refusal }) => refusal !== undefined).length;
  // Until the outbox has been read, an empty list proves nothing: null yields "Looking for
  // changes" where 0 would claim that everything is synchronized.
  const known = outbox === 'read' ? count : null;
  const setAside = unreadableRecords() > 0;
  return {
    online,
    waiting,
    exams,
    count,
    refused,
    busy,
    edits,
    setAside,
    texts: synchronizationTexts({ online, busy, waiting: known, refused, edits, setAside }),
    message: outbox === 'unreadable' ? 'What waits on this device could not be read just now.' : message,
    synchronizeNow,
    remove: ({ id }: OfflineOperation) => removeOfflineOperation(userId, id),
    /** Marks that stand under a day to come, for the one on which they were made. */
    enterFor: async (date: string, write: OfflineOperation) => {
      try {
        const anew = await forOwnDay(write, date);
        // Pressed twice, or given up meanwhile.
        if (!outboxOf(userId).some(({ id }) => id === write.id)) return;
        // An open roster of that day shows them, too.
        void changeOutbox({ put: [anew], elsewhere: true });
        // The new write is handed over before the old one goes, so that the marks aren't without a
        // write in between.
        await removeOfflineOperation(userId, write.id);
      } catch (failure) {
        return setMessage(describeRequestError(failure));
      }
      await synchronizeNow();
    },
    retry: ({ id }: OfflineOperation) => retryOfflineOperation(userId, id).then(synchronizeNow),
  };
}
