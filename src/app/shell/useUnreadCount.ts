import { useEffect } from 'react';
import { listen } from '@/app/events';
import { useLoad } from '@/app/http/useLoad';
import { getUnreadCount } from './api';
import { setAppBadge } from './appBadge';

const interval = 30_000;

/** The number of unread notifications, kept current while the shell is open. */
export function useUnreadCount(): number {
  const { data, reload, setData } = useLoad(getUnreadCount, []);

  useEffect(() => {
    const timer = setInterval(reload, interval);
    const stopUpdates = listen('nimbra:notifications-updated', (detail) => {
      if (detail?.unreadCount === undefined) void reload();
      else setData(Number(detail.unreadCount) || 0);
    });
    const stopAttendance = listen('nimbra:attendance:changed', () => void reload());
    return () => {
      clearInterval(timer);
      stopUpdates();
      stopAttendance();
    };
  }, [reload, setData]);

  useEffect(() => {
    if (data !== null) void setAppBadge(data);
  }, [data]);

  // Whoever signs out takes the number along.
  useEffect(() => () => void setAppBadge(0), []);

  return data ?? 0;
}
