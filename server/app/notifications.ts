import type { Routes } from '../core/api.ts';
import type { Database } from '../core/database.ts';
import { optional, readFields, text } from '../core/fields.ts';
import type { Call } from '../core/request.ts';

export const notificationRoutes: Routes = {
  'GET /notifications': listNotifications,
  'POST /notifications/device-tokens': (call) => keepDevice(call, 'android', 'token'),
  'DELETE /notifications/device-tokens': (call) => dropDevice(call, 'token'),
  'POST /notifications/push-subscriptions': (call) => keepDevice(call, 'browser', 'endpoint'),
  'DELETE /notifications/push-subscriptions': (call) => dropDevice(call, 'endpoint'),
};

export function unreadCount(db: Database, userId: number): number {
  const unread = 'SELECT COUNT(*) AS n FROM notifications WHERE user_id = ? AND read_at IS NULL';
  return db.get<{ n: number }>(unread, [userId])?.n ?? 0;
}

function listNotifications({ db, viewer, query }: Call) {
  const mine = viewer.account.id;
  const per_page = Math.min(Math.max(Number(query.per_page) || 20, 1), 100);
  const page = Math.max(Number(query.page) || 1, 1);
  const shown =
    query.status === 'unread'
      ? 'AND read_at IS NULL'
      : query.status === 'read'
        ? 'AND read_at IS NOT NULL'
        : '';
  const count = (also: string) =>
    db.get<{ n: number }>(`SELECT COUNT(*) AS n FROM notifications WHERE user_id = ? ${also}`, [mine])?.n ??
    0;
  const total = count(shown);
  return {
    unread_count: unreadCount(db, mine),
    items: db.all(
      `SELECT * FROM notifications WHERE user_id = ? ${shown} ORDER BY id DESC LIMIT ? OFFSET ?`,
      [mine, per_page, (page - 1) * per_page],
    ),
    pagination: { page, pages: Math.max(1, Math.ceil(total / per_page)), total, per_page },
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
