import type { Routes } from '../core/api.ts';
import { everyone } from '../core/callers.ts';
import type { Database } from '../core/database.ts';
import { oneOf, optional, readFields, text } from '../core/fields.ts';
import { limitOf, pageOf } from '../core/pages.ts';
import type { Call } from '../core/request.ts';

export const notificationRoutes: Routes = {
  'GET /notifications': everyone(listNotifications),
  'POST /notifications/device-tokens': everyone((call) => keepDevice(call, 'android', 'token')),
  'DELETE /notifications/device-tokens': everyone((call) => dropDevice(call, 'token')),
  'POST /notifications/push-subscriptions': everyone((call) => keepDevice(call, 'browser', 'endpoint')),
  'DELETE /notifications/push-subscriptions': everyone((call) => dropDevice(call, 'endpoint')),
};

export function unreadCount(db: Database, userId: number): number {
  const unread = 'SELECT COUNT(*) AS n FROM notifications WHERE user_id = ? AND read_at IS NULL';
  return db.get<{ n: number }>(unread, [userId])?.n ?? 0;
}

function listNotifications({ db, viewer, query }: Call) {
  const mine = viewer.account.id;
  const { status } = readFields(query, { status: optional(oneOf('all', 'unread', 'read'), 'all') });
  const where = `user_id = ? ${{ all: '', unread: 'AND read_at IS NULL', read: 'AND read_at IS NOT NULL' }[status]}`;
  const total = db.get<{ n: number }>(`SELECT COUNT(*) AS n FROM notifications WHERE ${where}`, [mine])?.n;
  const pagination = pageOf(query, total ?? 0);
  return {
    unread_count: unreadCount(db, mine),
    items: db.all(`SELECT * FROM notifications WHERE ${where} ORDER BY id DESC ${limitOf(pagination)}`, [
      mine,
    ]),
    pagination,
  };
}

/** A device belongs to whoever registered it last. */
function keepDevice({ db, viewer, body, now }: Call, kind: string, field: 'token' | 'endpoint') {
  const address = readFields(body, { [field]: text(2_000) })[field] ?? '';
  const { device_name } = readFields(body, { device_name: optional(text()) });
  const { platform, app_version, version_code, keys, content_encoding } = body;
  const details = JSON.stringify({
    device_name,
    platform,
    app_version,
    version_code,
    keys,
    content_encoding,
  });
  db.run(
    `INSERT INTO push_devices (user_id, kind, address, details, created_at) VALUES (?, ?, ?, ?, ?)
     ON CONFLICT (address) DO UPDATE SET user_id = excluded.user_id, details = excluded.details`,
    [viewer.account.id, kind, address, details, now.toISOString()],
  );
  return null;
}

function dropDevice({ db, viewer, body }: Call, field: 'token' | 'endpoint') {
  const address = readFields(body, { [field]: text(2_000) })[field] ?? '';
  db.run('DELETE FROM push_devices WHERE user_id = ? AND address = ?', [viewer.account.id, address]);
  return null;
}
