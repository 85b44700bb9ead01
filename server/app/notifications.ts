/*
 * Keeps what an account finds under its bell, and the devices its notices can be pushed to.
 * Listing also writes: it may add a hint about work modes before it counts and reads the rows. The
 * list, the unread count and marking all as read share the condition `isMine`, so they agree on
 * which notices belong to the account. Both ways of marking as read answer with the fresh unread
 * count.
 */
import type { NotificationItem, NotificationList } from '../../src/home/notifications/records.ts';
import type { Routes } from '../core/api.ts';
import { everyone } from '../core/callers.ts';
import type { Database } from '../core/database.ts';
import { notFound } from '../core/errors.ts';
import { id, oneOf, optional, readFields, text } from '../core/fields.ts';
import { limitOf, pageOf } from '../core/pages.ts';
import { type Call, pathId } from '../core/request.ts';
import { measurementsToApprove } from '../health/reviewMeasurement.ts';
import { remindOfLoans } from '../resources/dueReminders.ts';
import { passOnDesks } from '../resources/requestNews.ts';
import { workModesOf } from './accounts.ts';
import { notify } from './notify.ts';

export const notificationRoutes: Routes = {
  'GET /notifications': everyone(listNotifications),
  'POST /notifications/:id/read': everyone(markRead),
  'POST /notifications/read-all': everyone(markAllRead),
  'POST /notifications/device-tokens': everyone((call) => keepDevice(call, 'android', 'token')),
  'DELETE /notifications/device-tokens': everyone((call) => dropDevice(call, 'token')),
  'POST /notifications/push-subscriptions': everyone((call) => keepDevice(call, 'browser', 'endpoint')),
  'DELETE /notifications/push-subscriptions': everyone((call) => dropDevice(call, 'endpoint')),
};

/**
 * In SQL: what the account `:mine` finds under its bell. Who was taken off a child's record reads no more of that child,
 * unless they are put back.
 */
const isMine = `user_id = :mine AND (child_id IS NULL OR child_id IN (
  SELECT f.learner_id FROM users u JOIN family_links f ON f.parent_id = u.parent_id WHERE u.id = :mine))`;

/**
 * Goes by `isMine`, so a notice about a child leaves the count as soon as the family link is gone,
 * though nobody has read it, and returns with the link.
 */
export function unreadCount(db: Database, mine: number): number {
  const unread = `SELECT COUNT(*) AS n FROM notifications WHERE ${isMine} AND read_at IS NULL`;
  return db.get<{ n: number }>(unread, { mine })?.n ?? 0;
}

function listNotifications(call: Call): NotificationList {
  const { db, viewer, query } = call;
  const mine = viewer.account.id;
  remindOfLoans(call);
  passOnDesks(call);
  // May insert a notice, so it has to run before the total and the rows are read. Otherwise the
  // hint would be missing from this very list.
  tellOfFunctions(call);
  const { status } = readFields(query, { status: optional(oneOf('all', 'unread', 'read'), 'all') });
  // The status only picks one of three fixed pieces of SQL. The total and the rows both use the
  // result, so the pages fit the chosen filter.
  const where = `${isMine} ${{ all: '', unread: 'AND read_at IS NULL', read: 'AND read_at IS NOT NULL' }[status]}`;
  const total = db.get<{ n: number }>(`SELECT COUNT(*) AS n FROM notifications WHERE ${where}`, { mine })?.n;
  const pagination = pageOf(query, total ?? 0);
  const rows = db.all<Row>(
    `SELECT id, tone AS type, title, body AS message, path AS link, read_at, created_at FROM notifications
     WHERE ${where} ORDER BY id DESC ${limitOf(pagination)}`,
    { mine },
  );
  // Taken over all notices of the account, whatever the status or page asked for. The client can
  // hand it back when marking all as read. MAX over no rows is NULL, so an account without notices
  // gets null.
  const newest = db.get<{ id: number | null }>('SELECT MAX(id) AS id FROM notifications WHERE user_id = ?', [
    mine,
  ]);
  return {
    newest_id: newest?.id ?? null,
    unread_count: unreadCount(db, mine),
    health_approval_count: measurementsToApprove(call).length,
    items: rows.map(({ read_at, ...notice }) => ({ ...notice, is_read: read_at !== null })),
    pagination,
  };
}

/**
 * Also the mark by which `tellOfFunctions` sees that the hint was given. With another wording
 * here, accounts that have the old notice would be told again.
 */
const ofFunctions = 'You switch between your functions';

/**
 * Tells the caller, once, who acts in one function at a time because of an office beside classes or children. Who has chosen
 * among functions before knows.
 */
function tellOfFunctions(call: Call): void {
  const { db, viewer } = call;
  const { id, work_modes } = viewer.account;
  // Known in three cases: no work mode applies, a choice is already stored (the column holds a
  // JSON list as text), or the notice was sent before. The query runs only if the first two don't
  // settle it.
  const isKnown =
    !viewer.workMode ||
    work_modes !== '[]' ||
    db.get('SELECT 1 FROM notifications WHERE user_id = ? AND title = ?', [id, ofFunctions]);
  if (isKnown) return;
  const labels = workModesOf(viewer.account).map(({ label }) => label);
  const body = `${labels.join(', ')}: you see the pages of one of these at a time. To switch, press your picture or initials at the top right.`;
  notify(call, { user: id }, { title: ofFunctions, body, path: '' });
}

type Row = Omit<NotificationItem, 'is_read'> & { read_at: string | null };

function markRead(call: Call) {
  const { db, viewer, now } = call;
  const mine = viewer.account.id;
  const notice = pathId(call);
  // The update below finds the notice by its id alone, so this check is what limits it to the
  // caller's own.
  if (!db.get('SELECT 1 FROM notifications WHERE id = ? AND user_id = ?', [notice, mine])) throw notFound();
  // Only an unread notice gets the time, so marking it again keeps the moment of the first
  // reading.
  db.run('UPDATE notifications SET read_at = ? WHERE id = ? AND read_at IS NULL', [
    now.toISOString(),
    notice,
  ]);
  return { unread_count: unreadCount(db, mine) };
}

/** What came after the list was read stays unread. */
function markAllRead({ db, viewer, body, now }: Call) {
  const mine = viewer.account.id;
  const { newest_id } = readFields(body, { newest_id: optional(id) });
  // With a `newest_id` of 40, notice 41 stays unread. Without one, the comparison gives NULL,
  // which COALESCE turns into 1, and every unread notice is marked.
  db.run(
    `UPDATE notifications SET read_at = :now
     WHERE ${isMine} AND read_at IS NULL AND COALESCE(id <= :newest_id, 1)`,
    { now: now.toISOString(), mine, newest_id },
  );
  return { unread_count: unreadCount(db, mine) };
}

/** A device belongs to whoever registered it last. */
function keepDevice({ db, viewer, body, now }: Call, kind: string, field: 'token' | 'endpoint') {
  const address = readFields(body, { [field]: text(2_000) })[field] ?? '';
  const { device_name } = readFields(body, { device_name: optional(text()) });
  const { platform, app_version, version_code, keys, content_encoding } = body;
  // Details that the device didn't send are undefined, and `JSON.stringify` leaves them out.
  const details = JSON.stringify({
    device_name,
    platform,
    app_version,
    version_code,
    keys,
    content_encoding,
  });
  // The address is unique. Registered again, its row passes to the present account with new
  // details, while `kind` and `created_at` stay as they were first stored.
  db.run(
    `INSERT INTO push_devices (user_id, kind, address, details, created_at) VALUES (?, ?, ?, ?, ?)
     ON CONFLICT (address) DO UPDATE SET user_id = excluded.user_id, details = excluded.details`,
    [viewer.account.id, kind, address, details, now.toISOString()],
  );
  return null;
}

function dropDevice({ db, viewer, body }: Call, field: 'token' | 'endpoint') {
  const address = readFields(body, { [field]: text(2_000) })[field] ?? '';
  // Limited to the caller's account: if someone else has registered the device since, a late
  // request from the former user removes nothing. The answer is the same either way.
  db.run('DELETE FROM push_devices WHERE user_id = ? AND address = ?', [viewer.account.id, address]);
  return null;
}
