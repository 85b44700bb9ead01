import { Bell } from 'lucide-react';
import { Link } from 'react-router';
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
      {unread > 0 && <span className="notification-bell__count">{unread > 99 ? '99+' : unread}</span>}
    </Link>
  );
}
