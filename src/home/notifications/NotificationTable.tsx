/*
 * Shows one page of notifications in groups, each under a heading with its own count. It keeps no
 * state: the list, the running write and the page come in as props, and presses go back through
 * the callbacks. The grouping comes from the notices module, for the order of the rows as well as
 * for their headings.
 */
import { Check } from 'lucide-react';
import { Badge } from '@/app/ui/Badge';
import { Button } from '@/app/ui/Button';
import { counted } from '@/app/ui/counted';
import type { Reading } from '@/app/ui/table/heldRows';
import { type RecordColumn, RecordTable } from '@/app/ui/table/RecordTable';
import { pageSize } from './api';
import { groupOf, inGroups, messageOf, recordedTime, titleOf } from './notices';
import type { NotificationItem, NotificationList } from './records';
import './NotificationTable.css';

/**
 * Defined outside the component, so each render hands over the same array.
 */
const columns: RecordColumn<NotificationItem>[] = [
  {
    label: 'Notification',
    // A notice without a type gets the info tone.
    cell: (item) => (
      <div
        className={`notice-cell ${item.is_read ? 'notice-cell--read' : ''}`}
        data-tone={item.type ?? 'info'}
      >
        <strong>{titleOf(item)}</strong> {!item.is_read && <Badge tone="info">New</Badge>}
        <small>{messageOf(item)}</small>
      </div>
    ),
  },
  { label: 'Received', cell: ({ created_at }) => recordedTime(created_at) },
];

type Props = {
  list: NotificationList;
  reading: Reading;
  empty: string;
  /**
   * A fallback: the page number that the server reports in pagination comes first.
   */
  page: number;
  /** The write that is under way. */
  busy: string | null;
  /**
   * Concerns reading the list, while busy concerns writing.
   */
  loading: boolean;
  onPage: (page: number) => void;
  onOpen: (item: NotificationItem) => void;
  onRead: (item: NotificationItem) => void;
  onApproveHealth: () => void;
};

export function NotificationTable({
  list,
  reading,
  empty,
  page,
  busy,
  loading,
  onPage,
  onOpen,
  onRead,
  onApproveHealth,
}: Props) {
  // listNotifications fills the gaps of a reply: items is an array, the health count a number, and
  // pagination may be an empty object, which is why total falls back to the number of rows.
  const { items, pagination, health_approval_count } = list;

  // The count covers the rows of this page, not the whole list. Groups are compared by identity,
  // so groupOf must return the same object for all items of a group.
  function heading(first: NotificationItem) {
    const group = groupOf(first);
    const Icon = group.icon;
    return (
      <div className="notice-group" data-tone={group.type}>
        <Icon size={16} aria-hidden />
        <strong>{group.heading}</strong>
        <span>{counted(items.filter((item) => groupOf(item) === group).length, 'notification')}</span>
        {group.type === 'warning' && health_approval_count > 0 && (
          <Button size="sm" variant="primary" disabled={busy !== null} onClick={onApproveHealth}>
            Approve all health
          </Button>
        )}
      </div>
    );
  }

  return (
    <RecordTable<NotificationItem>
      className="notification-rows"
      label="Notifications"
      columns={columns}
      rows={inGroups(items)}
      reading={reading}
      keyOf={({ id }) => id}
      groupOf={(item) => groupOf(item).heading}
      groupHeading={heading}
      onOpen={onOpen}
      busy={loading}
      total={pagination.total ?? items.length}
      page={pagination.page ?? pagination.current_page ?? page}
      pageSize={pageSize}
      onPage={onPage}
      empty={{ message: empty }}
      actions={(item) => (
        <Button
          size="sm"
          variant="quiet"
          icon={item.is_read ? Check : undefined}
          busy={busy === `read ${item.id}`}
          disabled={item.is_read}
          onClick={() => onRead(item)}
        >
          {readLabel(item, busy)}
        </Button>
      )}
    />
  );
}

/**
 * The key must match the one that markRead in NotificationsPage gives to run: 'read 7' turns only
 * the button of notice 7 to "Saving…".
 */
function readLabel({ id, is_read }: NotificationItem, busy: string | null): string {
  // Comes first, because the row may already be marked as read while its write is still the busy
  // one.
  if (is_read) return 'Read';
  return busy === `read ${id}` ? 'Saving…' : 'Mark read';
}
