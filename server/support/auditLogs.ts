import { formatClockTime } from '../../src/app/dates/clockText.ts';
import { grouped } from '../../src/app/ui/counted.ts';
import type { AuditEvent, AuditList, AuthorizationDecision } from '../../src/support/audit/records.ts';
import { readsAllRecords } from '../class-record/reach.ts';
import type { Routes } from '../core/api.ts';
import { withTimeDone } from '../core/audit.ts';
import { auditReaders, managers } from '../core/callers.ts';
import { manilaTime } from '../core/clock.ts';
import type { SqlValue } from '../core/database.ts';
import { date, flag, id, optional, readFields, text, wholeNumber } from '../core/fields.ts';
import { limitOf, pageOf } from '../core/pages.ts';
import { readRecord } from '../core/records.ts';
import type { Call, Viewer } from '../core/request.ts';
import { columnsHoldWord, wordsOf } from '../core/wordSearch.ts';
import { keeps, learnerOfPath } from '../directory/learners.ts';
import { isLimited } from '../directory/reach.ts';

export const auditLogRoutes: Routes = {
  'GET /tavrel/audit-logs': auditReaders(auditLogs),
  'GET /tavrel/authorization-decisions': auditReaders(authorizationDecisions),
};

const readsAll = (viewer: Viewer) => managers.include(viewer) && !isLimited(viewer);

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
  const searched = asked.q ? scopeOf(call, asked.student_id, true) : allowed;
  const found = holding(asked.q);
  // There are hundreds of thousands after a year: a condition that isn't asked for must not keep an index from being used.
  const conditions: [isAsked: unknown, condition: string, values: Values][] = [
    [true, searched.where, searched.values],
    [asked.q, found.where, found.values],
    [asked.user_id === 0, 'a.user_id IS NULL', {}],
    [asked.user_id, 'a.user_id = :of', { of: asked.user_id }],
    [asked.action, 'a.action = :action', { action: asked.action }],
    [asked.from, 'a.created_at >= :from', { from: asked.from && dayStart(asked.from) }],
    [asked.to, 'a.created_at < :to', { to: asked.to && dayStart(asked.to, 1) }],
  ];
  const applied = conditions.filter(([isAsked]) => isAsked);
  const where = applied.map(([, condition]) => condition).join(' AND ');
  const values = Object.assign({}, ...applied.map(([, , own]) => own));
  const { rows, pagination } = asked.grouped
    ? accountsOf(call, where, values)
    : eventsOf(call, where, values);
  return {
    items: db
      .all<AuditEvent & { recorded_at: string }>(
        `SELECT a.id, a.action, a.created_at, a.recorded_at, a.details, a.client_source, a.ip_address, a.user_id, u.username,
         u.spoken_name AS actor_name, u.student_id, u.teacher_id, chosen.activity_count,
         ${hasPhoto("('student', u.student_id), ('school_photo', u.student_id)")} AS student_photo_ready,
         ${hasPhoto("('teacher', u.teacher_id)")} AS teacher_photo_ready,
         ${hasPhoto("('account', u.id)")} AS account_photo_ready
       FROM (SELECT value ->> 'id' AS id, value ->> 'activity_count' AS activity_count FROM json_each(?)) chosen
       JOIN audit_events a ON a.id = chosen.id LEFT JOIN users u ON u.id = a.user_id
       ORDER BY a.id DESC`,
        [JSON.stringify(rows)],
      )
      .map(withTimeDone),
    pagination,
    manager_view: readsAll(call.viewer),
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

type Found = { id: number; activity_count: number };
type Values = Record<string, SqlValue>;

/** The newest event of each account. */
function accountsOf({ db, query }: Call, where: string, values: Values) {
  const all = db.all<Found>(
    `SELECT MAX(a.id) AS id, COUNT(*) AS activity_count FROM audit_events a WHERE ${where}
     GROUP BY a.user_id ORDER BY 1 DESC`,
    values,
  );
  const pagination = pageOf(query, all.length);
  return { pagination, rows: all.slice(Math.max(0, pagination.from - 1), pagination.to) };
}

function eventsOf({ db, query }: Call, where: string, values: Values) {
  const total = db.get<{ n: number }>(`SELECT COUNT(*) AS n FROM audit_events a WHERE ${where}`, values)?.n;
  const pagination = pageOf(query, total ?? 0);
  const rows = db.all<Found>(
    `SELECT a.id, 1 AS activity_count FROM audit_events a WHERE ${where}
     ORDER BY a.id DESC ${limitOf(pagination)}`,
    values,
  );
  return { pagination, rows };
}

/** That an event, who did it or the learner whom it concerns has every word of a search. */
function holding(search: string): { where: string; values: Values } {
  const words = wordsOf(search);
  const conditions = words.map((_, at) => {
    const word = `:word${at}`;
    return `(${columnsHoldWord(['a.search_text'], word)}
      OR a.user_id IN (SELECT u.id FROM users u WHERE ${columnsHoldWord(['u.spoken_name', 'u.username'], word)})
      OR a.subject = 'students' AND a.subject_id IN (
        SELECT CAST(l.id AS TEXT) FROM learners l WHERE ${columnsHoldWord(['l.lrn', 'l.search_text'], word)}))`;
  });
  return {
    where: conditions.join(' AND ') || 'FALSE',
    values: Object.fromEntries(words.map((word, at) => [`word${at}`, word])),
  };
}

const hasPhoto = (owners: string) =>
  `EXISTS (SELECT 1 FROM photos p WHERE (p.owner_type, p.owner_id) IN (VALUES ${owners}))`;

const dayStart = (day: string, later = 0) =>
  new Date(Date.parse(`${day}T00:00:00+08:00`) + later * 86_400_000).toISOString();

/** What was done on these pages, by the name of the action, and to whom they are open. */
const ownPages: [actions: string, isOpen: (call: Call) => boolean][] = [
  ['correct_score', readsAllRecords],
  ['payment%', ({ viewer }) => viewer.flags.has('view_payments')],
  ['health%', ({ viewer }) => viewer.flags.has('view_health')],
  ['%certificates%', ({ viewer }) => viewer.flags.has('view_certificates')],
  // It tells that there is a reason for the absences.
  ['%sf2_remark', ({ viewer }) => viewer.flags.has('view_sf2')],
];

/**
 * Managers of the whole school read what was done in it, others what they did themselves, and of a learner's record what was done by
 * anyone if they keep it. Of that, some is only for those to whom its own page is open, too; a corrected score may not be
 * released yet.
 */
function scopeOf(call: Call, learner: number | null, isSearch = false): { where: string; values: Values } {
  const { viewer } = call;
  if (learner !== null) {
    const closed = ownPages.filter(([, isOpen]) => !isOpen(call));
    // Those who are in no class now have a history, too, for whoever opens their record.
    const asked = { ...call, params: { id: String(learner) } };
    const user = keeps(call).of(readRecord(asked, learnerOfPath(asked), learner)) ? null : viewer.account.id;
    return {
      where: `a.subject = 'students' AND a.subject_id = :learner AND (:user IS NULL OR a.user_id = :user)
        AND (a.user_id = :me OR NOT (${closed.map(([like]) => `a.action LIKE '${like}'`).join(' OR ') || 'FALSE'}))`,
      values: { learner: String(learner), user, me: viewer.account.id },
    };
  }
  if (!readsAll(viewer)) return { where: 'a.user_id = :user', values: { user: viewer.account.id } };
  // A search reads nearly every event: in the order of the table that takes a quarter of the time. "+" rules the index out.
  const school = isSearch ? '+a.school_id' : 'a.school_id';
  return {
    where: viewer.reach.has('everywhere')
      ? `(${school} = :school OR ${school} IS NULL)`
      : `${school} = :school`,
    values: { school: viewer.school_id },
  };
}

/** The newest of the school for managers; others read which records they were let to themselves. */
function authorizationDecisions({ db, viewer, query }: Call): { items: AuthorizationDecision[] } {
  const { per_page } = readFields(query, { per_page: optional(wholeNumber(1, 100), 15) });
  const column = readsAll(viewer) ? 'school_id' : 'user_id';
  const rows = db.all<
    Omit<AuthorizationDecision, 'relationship_evidence'> & {
      relationship_evidence: string;
      requests: number;
      first_at: string | null;
    }
  >(
    `SELECT id, outcome, response_status, decided_at, http_method, route, reason, school_id, school_year_id, section_id,
       work_mode, teacher_load_id, relationship_evidence, requests, first_at
     FROM authorization_decisions WHERE ${column} = ? ORDER BY decided_at DESC, id DESC LIMIT ${per_page}`,
    [column === 'school_id' ? viewer.school_id : viewer.account.id],
  );
  return {
    items: rows.map(({ requests, first_at, ...row }) => ({
      ...row,
      reason:
        requests > 1 && first_at
          ? `${row.reason} ${grouped(requests)} requests on this day since ${formatClockTime(manilaTime(new Date(first_at)))}.`
          : row.reason,
      relationship_evidence: JSON.parse(row.relationship_evidence),
    })),
  };
}
