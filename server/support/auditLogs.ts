import type { AuditEvent } from '../../src/support/api.ts';
import type { Routes } from '../core/api.ts';
import { holders } from '../core/callers.ts';
import { id, optional, readFields } from '../core/fields.ts';
import { limitOf, pageOf } from '../core/pages.ts';
import type { Call } from '../core/request.ts';
import { requireLearner } from '../directory/learnerInReach.ts';
import { keeps } from '../directory/learners.ts';

export const auditLogRoutes: Routes = { 'GET /tavrel/audit-logs': holders('view_audit_logs')(auditLogs) };

/**
 * What was changed, the newest first: of a learner's record, or by the viewer. Who doesn't keep the learner's record
 * sees only their own part of it.
 */
function auditLogs(call: Call) {
  const { db, viewer, query } = call;
  const { student_id } = readFields(query, { student_id: optional(id) });
  const seesAll = student_id !== null && keeps(call).of(requireLearner(call, student_id));
  const values = { learner: student_id && String(student_id), user: seesAll ? null : viewer.account.id };
  const events = `FROM audit_events a LEFT JOIN users u ON u.id = a.user_id
    WHERE (:learner IS NULL OR (a.subject = 'students' AND a.subject_id = :learner))
      AND (:user IS NULL OR a.user_id = :user)`;
  const total = db.get<{ n: number }>(`SELECT COUNT(*) AS n ${events}`, values)?.n ?? 0;
  const pagination = pageOf(query, total);
  return {
    items: db.all<AuditEvent>(
      `SELECT a.id, a.action, a.created_at, a.details, a.client_source, u.username,
         u.spoken_name AS actor_name ${events} ORDER BY a.id DESC ${limitOf(pagination)}`,
      values,
    ),
    pagination,
  };
}
