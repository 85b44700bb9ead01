import { useEffect } from 'react';
import { listen } from '@/app/events';
import { useLoad } from '@/app/http/useLoad';
import { usePoll } from '@/app/http/usePoll';
import { isStandalone } from '@/app/install/platform';
import { getUnreadCount } from './api';
import { setAppBadge } from './appBadge';

/**
 * Keeps the number of unread notifications current while the shell is open. It is a piece of its own, so that asking for
 * it, which every saved mark does, draws nothing else.
 */
export function UnreadWatch({ onCount }: { onCount: (count: number) => void }) {
  const unread = useLoad(getUnreadCount, []);
  const { data, reload, setData } = unread;

  // An installed app has the number on its icon, also while its window is minimized.
  usePoll(unread, { every: 30_000, events: ['nimbra:attendance:changed'], alsoHidden: isStandalone() });

  useEffect(
    () =>
      listen('nimbra:notifications-updated', (detail) => {
        if (detail?.unreadCount === undefined) void reload();
        else setData(Number(detail.unreadCount) || 0);
      }),
    [reload, setData],
  );

  useEffect(() => {
    if (data === null) return;
    onCount(data);
    void setAppBadge(data);
  }, [data, onCount]);

  // Whoever signs out takes the number along.
  useEffect(() => () => void setAppBadge(0), []);

  return null;
}
