import type { InventoryRecord, RelatedStudent } from '../../src/resources/inventory/api.ts';
import { withTimeDone } from '../core/audit.ts';
import type { SqlValue } from '../core/database.ts';
import type { Call } from '../core/request.ts';
import { isKnown, readers, readerValues } from '../support/anecdotal/access.ts';
import { overdueProperty } from './accountability.ts';
import { listPage } from './lists.ts';
import { itemsSummary, requestStatus, stages } from './requestRows.ts';
import { stampOf } from './times.ts';

/** A condition on the requests `r`, and what it binds. */
export type Requests = { where: string; values: Record<string, SqlValue> };

/** What is still out comes first: whoever answers for it must find it among hundreds. */
export function requestsOf(
  { db, viewer, now }: Call,
  { where, values }: Requests,
  limit: number,
): InventoryRecord[] {
  return db.all<InventoryRecord>(
    `SELECT r.id, ${itemsSummary} AS items_summary, r.location_id, l.name AS location_name,
       b.spoken_name AS full_name, r.created_at, r.released_at, r.return_due_date AS due_time, r.returned_at,
       ${requestStatus} AS status,
       r.return_status, r.release_status, COALESCE(r.return_remarks, r.release_remarks) AS remarks
     FROM borrowing_requests r LEFT JOIN inventory_locations l ON l.id = r.location_id
     LEFT JOIN learners b ON b.id = r.borrower_learner_id
     WHERE ${where} AND r.school_id = :school ORDER BY r.return_status IS 'active' DESC, r.id DESC LIMIT ${limit}`,
    { ...values, school: viewer.school_id, now: stampOf(now) },
  );
}

export function supervisedStudents({ db, viewer, now }: Call, { where, values }: Requests): RelatedStudent[] {
  return db.all<RelatedStudent>(
    `SELECT b.id, b.list_name AS full_name, b.lrn, COUNT(*) AS request_count,
       COALESCE(SUM(${stages.overdue}), 0) AS overdue_count
     FROM borrowing_requests r JOIN learners b ON b.id = r.borrower_learner_id
     WHERE ${where} AND r.school_id = :school
     GROUP BY b.id ORDER BY overdue_count DESC, request_count DESC, b.sort_name LIMIT 100`,
    { ...values, school: viewer.school_id, now: stampOf(now) },
  );
}

/** In SQL, of a record `r`: what was first written there. Corrections keep the words that they replace. */
const firstWords = (name: 'narrative_description' | 'recommendations_notes') =>
  `COALESCE((SELECT p.former ->> '${name}' FROM anecdotal_steps p
     WHERE p.record_id = r.id AND p.former ->> '${name}' IS NOT NULL ORDER BY p.id LIMIT 1), r.${name})`;

/**
 * Whoever may not open a record reads that there is one, and from when; who has recommended it without being able to open
 * it, such as the librarian, also the own words.
 */
export function supportRecords(call: Call, learner: number): InventoryRecord[] {
  const { db, viewer } = call;
  return db.all<InventoryRecord>(
    `SELECT id, created_at, CASE WHEN is_open THEN narrative_description WHEN is_own THEN first_narrative
         ELSE 'Learner-support record' END AS items_summary,
       CASE WHEN is_open THEN recommendations_notes WHEN is_own THEN first_notes END AS remarks,
       iif(is_open, status, 'confidential') AS status
     FROM (SELECT r.*, (:opens AND ${isKnown}) AS is_open, r.reported_by = :user AS is_own,
         ${firstWords('narrative_description')} AS first_narrative, ${firstWords('recommendations_notes')} AS first_notes
       FROM anecdotal_learners l JOIN anecdotal_records r ON r.id = l.record_id
       JOIN school_years y ON y.id = r.school_year_id
       WHERE l.learner_id = :learner AND r.school_id = :school AND r.creator_context = :context
         AND r.archived_at IS NULL)
     ORDER BY id DESC`,
    {
      ...readerValues(call),
      opens: readers.include(viewer),
      learner,
      school: viewer.school_id,
      context: overdueProperty,
    },
  );
}

type LoggedEvent = {
  id: number;
  action: string;
  created_at: string;
  recorded_at: string;
  details: string | null;
};

/** What the account has changed in the inventory and the library. */
export function auditOf(call: Call, user: number, limit: number) {
  const page = listPage<LoggedEvent>(
    { ...call, query: {} },
    {
      columns: 'a.id, a.action, a.created_at, a.recorded_at, a.details',
      from: `FROM audit_events a WHERE a.subject IN ('inventory', 'borrowing', 'library') AND a.user_id = :user`,
      orderBy: 'a.id DESC',
      values: { user },
    },
    limit,
  );
  const items = page.items.map((event) => {
    const { details: remarks, ...told } = withTimeDone(event);
    return { ...told, remarks };
  });
  return { items, total: page.pagination.total };
}
