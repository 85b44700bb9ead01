/*
 * Shows the account's notifications, filtered and paged through the address, and leads from each
 * to what it is about. useLoad holds the list; marking as read changes it in place and then
 * catches up with the server, while Refresh loads it anew. Writes share one useOperation, whose
 * busy key tells the buttons which of them is running. Unread counts are announced as an event, so
 * that the bell agrees with the page. The family and health dialogs report back through done,
 * which closes them and shows one message.
 */
import { CheckCheck, HeartPulse, RefreshCw } from 'lucide-react';
import { useCallback, useEffect, useState } from 'react';
import { useNavigate } from 'react-router';
import { announce } from '@/app/events';
import { useAddressFilters } from '@/app/http/useAddressFilters';
import { useLoad } from '@/app/http/useLoad';
import { useOperation } from '@/app/http/useOperation';
import { usePoll } from '@/app/http/usePoll';
import { ownPath } from '@/app/routes/ownPath';
import { Button } from '@/app/ui/Button';
import { ChoiceField } from '@/app/ui/ChoiceField';
import { CountStrip } from '@/app/ui/CountStrip';
import { grouped } from '@/app/ui/counted';
import { type Message, MessageModal } from '@/app/ui/MessageModal';
import { Notice } from '@/app/ui/Notice';
import { StatePanel } from '@/app/ui/StatePanel';
import { Toolbar } from '@/app/ui/Toolbar';
import { WorkPage } from '@/app/ui/WorkPage';
import { listNotifications, markAllNotificationsRead, markNotificationRead } from './api';
import { FamilyReviewDialog } from './FamilyReviewDialog';
import { HealthApprovalDialog } from './HealthApprovalDialog';
import { NotificationTable } from './NotificationTable';
import {
  emptyTexts,
  familyRequestIdOf,
  messageOf,
  type StatusFilter,
  statusFilters,
  titleOf,
  withAllRead,
  withRead,
} from './notices';
import { PushCard } from './PushCard';
import type { NotificationItem, NotificationList } from './records';

/**
 * Maps the type of a notice to that of a message. A warning is shown as info.
 */
const tones = { danger: 'error', success: 'success', warning: 'info', info: 'info' } as const;

/** What the school has to tell this account, and what waits for it. */
export function NotificationsPage() {
  const navigate = useNavigate();
  // The filter starts at unread, and the choices of statusFilters are the values it accepts.
  const { filters, set, page, setPage } = useAddressFilters(
    { status: 'unread' },
    { status: statusFilters.map(({ value }) => value) },
  );
  // The cast rests on the accepted values given above; a value outside them would find no entry in
  // emptyTexts.
  const status = filters.status as StatusFilter;
  const list = useLoad((signal) => listNotifications(status, page, signal), [status, page], {
    fallback: 'Notifications could not be loaded.',
    keepAs: 'notifications',
  });
  const { data, loading, outdated, error, reload, catchUp, change } = list;
  // The bell above it counts on. When such a request fails, the rows stay where someone is about to press.
  const [isAsked, setIsAsked] = useState(false);
  // Clears isAsked before reading, so an error from this read is not shown above a list that is
  // already there. The identity of the function changes only with catchUp.
  const readByItself = useCallback(() => {
    setIsAsked(false);
    return catchUp();
  }, [catchUp]);
  usePoll({ loading, reload: readByItself }, { every: 60_000 });
  const { busy, outcome, run, clear } = useOperation(undefined, { inTurn: true });
  const [message, setMessage] = useState<Message | null>(null);
  const [approvesHealth, setApprovesHealth] = useState(false);
  // The item is kept beside the request number because it supplies the learner's name until the
  // submission has loaded.
  const [reviewed, setReviewed] = useState<{ item: NotificationItem; request: number } | null>(null);
  const waiting = data?.health_approval_count ?? 0;

  // Announces after each load and each local change. Outdated data is held back, since its count
  // could put an old number on the bell.
  useEffect(() => {
    if (data && !outdated) announce('nimbra:notifications-updated', { unreadCount: data.unread_count });
  }, [data, outdated]);

  // Also called by open for notices that are already read; those return at once and cost no
  // request.
  async function markRead(item: NotificationItem) {
    if (item.is_read) return;
    // The table compares this key with its rows to find the button that is saving.
    const isMarked = await run(
      `read ${item.id}`,
      async () => {
        const unread = await markNotificationRead(item.id);
        // By now the page that it leads to may be open.
        announce('nimbra:notifications-updated', { unreadCount: unread });
        // Changes the list on screen, so the row can show as read before any new load. The effect
        // above would announce this too, but not once the page is gone.
        change((shown) => withRead(shown, item, unread));
      },
      'The notification could not be marked as read.',
    );
    // catchUp and not reload: the row just read is meant to keep its place until Refresh.
    if (isMarked) await catchUp();
  }

  // Takes the loaded data, not the useLoad result of the same name. Its newest_id goes with the
  // request, so notices that arrived after this list are not covered.
  async function markAllRead(list: NotificationList) {
    const isMarked = await run(
      'read all',
      async () => {
        const unread = await markAllNotificationsRead(list);
        change((shown) => withAllRead(shown, unread));
      },
      'Notifications could not be marked as read.',
    );
    if (isMarked) await catchUp();
  }

  // Tries three ways in order. A link such as '/parents?family_request=12' opens the family
  // dialog, '/health?student=4&review=9' navigates there, and one that ownPath turns down, such as
  // '/\evil.example', only shows the notice as a message.
  function open(item: NotificationItem) {
    const request = familyRequestIdOf(item);
    // Returns before markRead, so merely looking at a family request leaves its notice unread.
    if (request) return setReviewed({ item, request });
    // Not awaited, so the page opens without waiting for the server.
    void markRead(item);
    const path = ownPath(item.link || item.url);
    if (path) navigate(path);
    else setMessage({ type: tones[item.type ?? 'info'], title: titleOf(item), text: messageOf(item) });
  }

  // The common end of both dialogs. Neither closes itself, so both flags are reset here, whichever
  // was open; catchUp then fetches what the decision changed.
  function done(title: string, text: string) {
    setApprovesHealth(false);
    setReviewed(null);
    setMessage({ type: 'success', title, text });
    void catchUp();
  }

  // Shared by the button at the top and the one in the warning group of the table.
  const approveHealth = () => setApprovesHealth(true);
  return (
    <WorkPage
      eyebrow="School records alerts"
      title="Notifications"
      about="Attendance approvals, records, releases, and app updates assigned to your account."
      actions={
        <>
          <Button
            icon={RefreshCw}
            disabled={loading}
            onClick={() => {
              // Set before the load, so that a failure of this one is shown even with rows on
              // screen.
              setIsAsked(true);
              void reload();
            }}
          >
            Refresh
          </Button>
          {waiting > 0 && (
            <Button icon={HeartPulse} disabled={busy !== null} onClick={approveHealth}>
              Approve all health ({grouped(waiting)})
            </Button>
          )}
          <Button
            variant="primary"
            icon={CheckCheck}
            busy={busy === 'read all'}
            disabled={!data?.unread_count || (busy !== null && busy !== 'read all')}
            onClick={() => data && markAllRead(data)}
          >
            Mark all read
          </Button>
        </>
      }
      notices={<PushCard />}
      tools={
        <Toolbar>
          <ChoiceField
            label="Show"
            choices={statusFilters}
            value={status}
            onChange={(chosen) => set({ status: chosen })}
          />
        </Toolbar>
      }
      counts={
        data && (
          <CountStrip
            label="Notifications"
            counts={[
              { label: 'Unread notifications', value: grouped(data.unread_count) },
              {
                label: `${data.pagination.total === 1 ? 'notification' : 'notifications'} in this view`,
                value: grouped(data.pagination.total ?? data.items.length),
              },
            ]}
          />
        )
      }
    >
      {error && data && isAsked && <Notice tone="danger">{error}</Notice>}
      {!data && (
        <StatePanel
          compact
          type={error ? 'error' : 'loading'}
          message={error}
          onRetry={reload}
          retrying={loading}
        />
      )}
      {data && (
        <NotificationTable
          list={data}
          reading={list}
          empty={emptyTexts[status]}
          page={page}
          busy={busy}
          loading={loading}
          onPage={setPage}
          onOpen={open}
          onRead={markRead}
          onApproveHealth={approveHealth}
        />
      )}
      {approvesHealth && (
        <HealthApprovalDialog
          count={waiting}
          onApproved={(text) => done('Health submissions approved', text)}
          onClose={() => setApprovesHealth(false)}
        />
      )}
      {reviewed && (
        <FamilyReviewDialog
          key={reviewed.request}
          request={reviewed.request}
          learner={reviewed.item.action?.learner_name}
          onReviewed={done}
          onClose={() => {
            // Closing without a decision ends here; after a decision, done has already removed the
            // dialog.
            setReviewed(null);
            // A colleague may have reviewed it: then it no longer waits here.
            void catchUp();
          }}
        />
      )}
      <MessageModal
        eyebrow="School records alerts"
        message={
          outcome?.failed
            ? { type: 'error', title: 'Notification update failed', text: outcome.text }
            : message
        }
        onClose={() => {
          // A failure is shown ahead of a message. If a notice without a page is opened and
          // marking it fails, the first close clears the error and the notice itself then appears.
          if (outcome?.failed) clear();
          else setMessage(null);
        }}
      />
    </WorkPage>
  );
}
