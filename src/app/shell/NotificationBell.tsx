/*
 * Links to the notifications with the unread count on the bell. The label speaks the number as
 * well, because the icon is hidden from screen readers.
 */
import { Bell } from 'lucide-react';
import { Link } from 'react-router';
import { UnreadCount } from '@/app/ui/UnreadCount';
import './NotificationBell.css';

export function NotificationBell({ unread }: { unread: number }) {
  return (
    <Link
      className="icon-button notification-bell"
      to="/notifications"
      title="Notifications"
      aria-label={`${unread} unread notifications`}
    >
      <Bell size={19} aria-hidden />
      <UnreadCount className="notification-bell__count" count={unread} />
    </Link>
  );
}
