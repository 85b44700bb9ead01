import { useEffect } from 'react';
import { listen } from '@/app/events';
import { useLoad } from '@/app/http/useLoad';
import { usePoll } from '@/app/http/usePoll';
import { getUnreadCount } from './api';
import { setAppBadge } from './appBadge';

/** The number of unread notifications, kept current while the shell is open. */
export function useUnreadCount(): number {
  const unread = useLoad(getUnreadCount, []);
  const { data, reload, setData } = unread;

  usePoll(unread, { every: 30_000, events: ['nimbra:attendance:changed'] });

  useEffect(
    () =>
      listen('nimbra:notifications-updated', (detail) => {
        if (detail?.unreadCount === undefined) void reload();
        else setData(Number(detail.unreadCount) || 0);
      }),
    [reload, setData],
  );

  useEffect(() => {
    if (data !== null) void setAppBadge(data);
  }, [data]);

  // Whoever signs out takes the number along.
  useEffect(() => () => void setAppBadge(0), []);

  return data ?? 0;
}
