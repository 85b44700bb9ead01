import { useCallback, useEffect, useRef, useState } from 'react';
import { now } from '@/app/dates/clock';
import { counted } from '@/app/ui/counted';
import { bootstrapOfflineWorkspace } from './dailyDownload';
import { isDownloadedToday, markDownloadedToday } from './dailyMarker';
import { deviceIsOffline } from './retryable';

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
  const signedIn = useRef(false);

  useEffect(() => {
    signedIn.current = true;
    return () => {
      signedIn.current = false;
    };
  }, []);

  const prepare = useCallback(async () => {
    if (isDownloadedToday(userId) || running.current) return;
    if (deviceIsOffline() || now().getTime() < pausedUntil.current) return;
    running.current = true;
    try {
      await whenIdle();
      // What the next person is shown must not be kept under this one's name.
      if (!signedIn.current || deviceIsOffline()) return;
      setPreparing(true);
      onMessage(
        'Downloading your authorized attendance and class-record workspace for encrypted offline use…',
      );
      const result = await bootstrapOfflineWorkspace(userId);
      if (!result) return;
      markDownloadedToday(userId);
      const sections = counted(result.sections, 'class section');
      onMessage(`Offline workspace secured: ${sections} and ${counted(result.loads, 'teaching load')}.`);
    } catch {
      pausedUntil.current = now().getTime() + pauseAfterFailure;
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
