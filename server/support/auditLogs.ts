import type { AuditEvent, AuditList, AuthorizationDecision } from '../../src/support/audit/records.ts';
import type { Routes } from '../core/api.ts';
import { holders, managers } from '../core/callers.ts';
import type { SqlValue } from '../core/database.ts';
import { date, flag, id, optional, readFields, text, wholeNumber } from '../core/fields.ts';
import { limitOf, pageOf } from '../core/pages.ts';
import type { Call } from '../core/request.ts';
import { columnsHold } from '../core/wordSearch.ts';
import { requireLearner } from '../directory/learnerInReach.ts';
import { keeps } from '../directory/learners.ts';

const readers = holders('view_audit_logs', 'inventory.audit');

export const auditLogRoutes: Routes = {
  'GET /tavrel/audit-logs': readers(auditLogs),
  'GET /tavrel/authorization-decisions': readers(authorizationDecisions),
};

const events = `FROM audit_events a LEFT JOIN users u ON u.id = a.user_id
  LEFT JOIN learners l ON a.subject = 'students' AND l.id = CAST(a.subject_id AS INTEGER)`;
const searched = [
  "replace(a.action, '_', ' ')",
  'a.details',
  'a.ip_address',
  'u.spoken_name',
  'u.username',
  'l.lrn',
  'l.search_text',
];

/** What was changed, the newest first. */
function auditLogs(call: Call): AuditList {
  const { db, query } = call;
  const asked = readFields(query, {
    student_id: optional(id),
    /** 0 for what no account has done. */
    user_id: optional(wholeNumber(0)),
    q: optional(text(200), ''),
    action: optional(text(100)),
    from: optional(date),
    to: optional(date),
    grouped: optional(flag, false),
    include_actions: optional(flag, false),
  });
  const allowed = scopeOf(call, asked.student_id);
  const found = columnsHold(searched, asked.q);
  const where = `${allowed.where} AND ${found.where}
    AND (:of IS NULL OR COALESCE(a.user_id, 0) = :of) AND (:action IS NULL OR a.action = :action)
    AND (:from IS NULL OR a.created_at >= :from) AND (:to IS NULL OR a.created_at < :to)`;
  const values = {
    ...allowed.values,
    ...found.values,
    of: asked.user_id,
    action: asked.action,
    from: asked.from && dayStart(asked.from),
    to: asked.to && dayStart(asked.to, 1),
  };
  const counted = asked.grouped ? 'COUNT(DISTINCT COALESCE(a.user_id, 0))' : 'COUNT(*)';
  const total = db.get<{ n: number }>(`SELECT ${counted} AS n ${events} WHERE ${where}`, values)?.n ?? 0;
  const pagination = pageOf(query, total);
  const page = `SELECT ${asked.grouped ? 'MAX(a.id) AS id, COUNT(*)' : 'a.id, 1'} AS activity_count ${events}
    WHERE ${where} ${asked.grouped ? 'GROUP BY a.user_id' : ''} ORDER BY 1 DESC ${limitOf(pagination)}`;
  return {
    items: db.all<AuditEvent>(
      `SELECT a.id, a.action, a.created_at, a.details, a.client_source, a.ip_address, a.user_id, u.username,
         u.spoken_name AS actor_name, u.student_id, u.teacher_id, chosen.activity_count,
         ${hasPhoto("('student', u.student_id), ('school_photo', u.student_id)")} AS student_photo_ready,
         ${hasPhoto("('teacher', u.teacher_id)")} AS teacher_photo_ready,
         ${hasPhoto("('account', u.id)")} AS account_photo_ready
       FROM (${page}) chosen JOIN audit_events a ON a.id = chosen.id LEFT JOIN users u ON u.id = a.user_id
       ORDER BY a.id DESC`,
      values,
    ),
    pagination,
    manager_view: managers.include(call.viewer),
    // The choices of the page's filter: what is searched for doesn't narrow them.
    ...(asked.include_actions && {
      actions: db.all<{ label: string; value: number }>(
        `SELECT a.action AS label, COUNT(*) AS value FROM audit_events a WHERE ${allowed.where}
         GROUP BY a.action ORDER BY value DESC, label`,
        allowed.values,
      ),
    }),
  };
}

const hasPhoto = (owners: string) =>
  `EXISTS (SELECT 1 FROM photos p WHERE (p.owner_type, p.owner_id) IN (VALUES ${owners}))`;

const dayStart = (day: string, later = 0) =>
  new Date(Date.parse(`${day}T00:00:00+08:00`) + later * 86_400_000).toISOString();

/**
 * Managers read what was done in the school, others what they did themselves, and of a learner's record what was done by
 * anyone if they keep it.
 */
function scopeOf(call: Call, learner: number | null): { where: string; values: Record<string, SqlValue> } {
  const { viewer } = call;
  if (learner !== null) {
    const user = keeps(call).of(requireLearner(call, learner)) ? null : viewer.account.id;
    return {
      where: "a.subject = 'students' AND a.subject_id = :learner AND (:user IS NULL OR a.user_id = :user)",
      values: { learner: String(learner), user },
    };
  }
  if (!managers.include(viewer)) return { where: 'a.user_id = :user', values: { user: viewer.account.id } };
  return {
    where: '(a.school_id = :school OR (:everywhere AND a.school_id IS NULL))',
    values: { school: viewer.school_id, everywhere: viewer.reach.has('everywhere') },
  };
}

/** The newest of the school for managers; others read which records they were let to themselves. */
function authorizationDecisions({ db, viewer, query }: Call): { items: AuthorizationDecision[] } {
  const { per_page } = readFields(query, { per_page: optional(wholeNumber(1, 100), 15) });
  const column = managers.include(viewer) ? 'school_id' : 'user_id';
  const rows = db.all<
    Omit<AuthorizationDecision, 'relationship_evidence'> & { relationship_evidence: string }
  >(
    `SELECT id, outcome, response_status, decided_at, http_method, route, reason, school_id, school_year_id, section_id,
       work_mode, teacher_load_id, relationship_evidence
     FROM authorization_decisions WHERE ${column} = ? ORDER BY id DESC LIMIT ${per_page}`,
    [column === 'school_id' ? viewer.school_id : viewer.account.id],
  );
  return {
    items: rows.map((row) => ({ ...row, relationship_evidence: JSON.parse(row.relationship_evidence) })),
  };
}
