import { useCallback, useRef, useState } from 'react';
import { getAuthToken } from '@/app/http/apiClient';
import { ShownError } from '@/app/http/reply';
import { deviceIsOffline } from '@/app/http/retryable';
import { currentScope } from '@/app/http/schoolScope';
import { getWorkMode } from '@/app/http/workMode';
import { clientIsStored, storeWordLists } from '@/app/start/serviceWorker';
import { counted } from '@/app/ui/counted';
import { bootstrapOfflineWorkspace } from './dailyDownload';
import { isDownloadedToday, markDownloadedToday } from './dailyMarker';
import { offlineStoreAvailable } from './workspaceStore';

/** The page's own requests go first. */
const headStart = 3_000;
const pauseAfterFailure = 60_000;

/** Prepares the device for work without connection, once a day in each tab and for each work mode. */
export function useDailyDownload(userId: number, onMessage: (text: string) => void) {
  const [preparing, setPreparing] = useState(false);
  const earliest = useRef(0);

  const prepare = useCallback(async () => {
    if (!offlineStoreAvailable) return;
    const workMode = getWorkMode();
    // No school day of an earlier year is to come, and today's is to be prepared once the user is back.
    if (currentScope().school_year_id) return;
    if (isDownloadedToday(userId, workMode) || deviceIsOffline() || performance.now() < earliest.current)
      return;
    const token = getAuthToken();
    earliest.current = Number.POSITIVE_INFINITY;
    await new Promise((resolve) => setTimeout(resolve, headStart));
    try {
      // What the next person is shown must not be kept under this one's name.
      if (getAuthToken() !== token || getWorkMode() !== workMode || currentScope().school_year_id) return;
      setPreparing(true);
      onMessage(
        'Downloading your authorized attendance and class-record workspace for encrypted offline use…',
      );
      // Without the client on the device, nobody could open what is downloaded.
      if (!(await clientIsStored())) throw new Error('The client could not be stored.');
      const result = await bootstrapOfflineWorkspace(userId);
      if (!result) return;
      markDownloadedToday(userId, workMode);
      void storeWordLists();
      const sections = counted(result.sections, 'class section');
      onMessage(`Offline workspace secured: ${sections} and ${counted(result.loads, 'teaching load')}.`);
    } catch (failure) {
      const told = failure instanceof ShownError && failure.message;
      onMessage(told || 'Offline preparation will resume when the connection is stable.');
    } finally {
      earliest.current = performance.now() + pauseAfterFailure;
      setPreparing(false);
    }
  }, [userId, onMessage]);

  return { preparing, prepare };
}
