import './UnreadCount.css';

/** The number of unread notifications at the corner of what opens them; nothing when there are none. */
export function UnreadCount({ count, className }: { count: number; className: string }) {
  if (!(count > 0)) return null;
  return (
    <span className={`unread-count ${className}`} role="img" aria-label={`${count} unread notifications`}>
      {count > 99 ? '99+' : count}
    </span>
  );
}
