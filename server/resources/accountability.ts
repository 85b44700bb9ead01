import type { AccountableStudent, RecommendationReply } from '../../src/resources/inventory/api.ts';
import { daysBetween } from '../core/dates.ts';
import { invalid } from '../core/errors.ts';
import { ids, readFields, text } from '../core/fields.ts';
import type { Call } from '../core/request.ts';
import { stages } from './requestRows.ts';
import { stampOf } from './times.ts';

/** Learners with something overdue, the longest first, and all that they still have. */
export function accountableStudents({ db, viewer, now }: Call): AccountableStudent[] {
  const present = stampOf(now);
  const rows = db.all<AccountableStudent & { since: string }>(
    `SELECT b.id AS student_id, b.list_name AS student_name, b.lrn, group_concat(w.name, ', ') AS items_summary,
       SUM(w.units) AS outstanding_item_count, MIN(w.due) AS since
     FROM (
       SELECT r.borrower_learner_id AS learner, i.name, q.quantity AS units, r.return_due_date AS due
       FROM borrowing_requests r JOIN borrowing_request_items q ON q.request_id = r.id
       JOIN inventory_items i ON i.id = q.item_id WHERE r.school_id = :school AND ${stages.active}
       UNION ALL
       SELECT x.borrower_learner_id, i.name, x.quantity, x.due_time
       FROM inventory_transactions x JOIN inventory_items i ON i.id = x.item_id
       WHERE x.school_id = :school AND x.status = 'active'
     ) w JOIN learners b ON b.id = w.learner
     GROUP BY b.id HAVING MIN(w.due) < :now ORDER BY since, b.id`,
    { school: viewer.school_id, now: present },
  );
  return rows.map(({ since, ...row }) => ({
    ...row,
    days_overdue: daysBetween(since.slice(0, 10), present.slice(0, 10)),
  }));
}

/** One record for each learner who still has something; who has brought it back meanwhile gets none. */
export function recommendSupport(call: Call): RecommendationReply {
  const { db, viewer, now } = call;
  const { student_ids, reason } = readFields(call.body, { student_ids: ids, reason: text(2_000) });
  if (student_ids.length === 0) throw invalid({ student_ids: ['Choose at least one learner.'] });
  const chosen = new Set(student_ids);
  const listed = accountableStudents(call).filter(({ student_id }) => chosen.has(student_id));
  const created = listed.filter(({ student_id, items_summary }) => {
    const { changes } = db.run(
      `INSERT INTO accountability_records
         (school_id, school_year_id, learner_id, reason, items_summary, created_by, created_at)
       VALUES (?, ?, ?, ?, ?, ?, ?) ON CONFLICT DO NOTHING`,
      // biome-ignore format: in the order of the columns
      [viewer.school_id, viewer.school_year_id, student_id, reason, items_summary, viewer.account.id, stampOf(now)],
    );
    return changes > 0;
  });
  const skipped = [
    [listed.length - created.length, 'already had one'],
    [chosen.size - listed.length, 'no longer had anything overdue'],
  ] as const;
  const notes = skipped.flatMap(([count, why]) => (count > 0 ? [`${count} ${why}`] : []));
  const records = created.length === 1 ? 'record' : 'records';
  const message = `${created.length} learner-support ${records} created${notes.length > 0 ? `; ${notes.join(', ')}` : ''}.`;
  return { created_student_ids: created.map(({ student_id }) => student_id), message };
}
