import { useCallback, useEffect, useRef, useState } from 'react';
import { deviceIsOffline } from '@/app/http/retryable';
import { clientIsStored, storeWordLists } from '@/app/start/serviceWorker';
import { counted } from '@/app/ui/counted';
import { bootstrapOfflineWorkspace } from './dailyDownload';
import { isDownloadedToday, markDownloadedToday } from './dailyMarker';

const pauseAfterFailure = 300_000;

/** The page's own requests go first. */
function whenIdle(): Promise<void> {
  return new Promise((resolve) => {
    setTimeout(() => {
      if ('requestIdleCallback' in window) window.requestIdleCallback(() => resolve(), { timeout: 5_000 });
      else resolve();
    }, 2_000);
  });
}

/** Prepares the device for work without connection, once a day in each tab. */
export function useDailyDownload(userId: number, onMessage: (text: string) => void) {
  const [preparing, setPreparing] = useState(false);
  const running = useRef(false);
  const pausedUntil = useRef(0);
  const leaving = useRef<AbortController>(undefined);

  useEffect(() => {
    const controller = new AbortController();
    leaving.current = controller;
    return () => controller.abort();
  }, []);

  const prepare = useCallback(async () => {
    if (isDownloadedToday(userId) || running.current) return;
    if (deviceIsOffline() || performance.now() < pausedUntil.current) return;
    const left = leaving.current?.signal;
    running.current = true;
    try {
      await whenIdle();
      // What the next person is shown must not be kept under this one's name.
      if (left?.aborted || deviceIsOffline()) return;
      setPreparing(true);
      onMessage(
        'Downloading your authorized attendance and class-record workspace for encrypted offline use…',
      );
      // Without the client on the device, nobody could open what is downloaded.
      if (!(await clientIsStored())) throw new Error('The client could not be stored.');
      const result = await bootstrapOfflineWorkspace(userId, left);
      if (!result) return;
      markDownloadedToday(userId);
      void storeWordLists();
      const sections = counted(result.sections, 'class section');
      onMessage(`Offline workspace secured: ${sections} and ${counted(result.loads, 'teaching load')}.`);
    } catch {
      pausedUntil.current = performance.now() + pauseAfterFailure;
      onMessage('Offline preparation will resume when the connection is stable.');
    } finally {
      running.current = false;
      setPreparing(false);
    }
  }, [userId, onMessage]);

  /** For the moment at which the connection is back. */
  const resume = useCallback(() => {
    pausedUntil.current = 0;
    return prepare();
  }, [prepare]);

  return { preparing, prepare, resume };
}
