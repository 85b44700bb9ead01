import type { RecentActivity } from '../../src/home/dashboard/records.ts';
import { withTimeDone } from '../core/audit.ts';
import type { Call } from '../core/request.ts';

/** What the account changed last, for those who may open the audit trail. */
export function recentActivity({ db, viewer }: Call): RecentActivity[] {
  if (!viewer.flags.has('view_audit_logs')) return [];
  return db
    .all<RecentActivity & { recorded_at: string }>(
      `SELECT id, action, details, client_source, created_at, recorded_at FROM audit_events
     WHERE user_id = ? ORDER BY id DESC LIMIT 10`,
      [viewer.account.id],
    )
    .map(withTimeDone);
}
