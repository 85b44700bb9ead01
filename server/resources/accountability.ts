/*
 * Finds the learners who are late in bringing something back and files anecdotal records about
 * them. One query, lateLearners, feeds both the list and the filing, so a learner can get a record
 * only while that query still finds them late. The list drops the two helper columns; the filing
 * uses the late items for its narrative. Filing then narrows the chosen learners step by step, and
 * the sizes of those steps make up the message.
 */
import type { AccountableStudent, RecommendationReply } from '../../src/resources/inventory/api.ts';
import { manilaDate } from '../core/clock.ts';
import { daysBetween } from '../core/dates.ts';
import { invalid } from '../core/errors.ts';
import { ids, readFields, text } from '../core/fields.ts';
import type { Call } from '../core/request.ts';
import { sectionRows } from '../directory/reach.ts';
import { placeOf } from '../directory/stays.ts';
import { readSelection } from '../support/anecdotal/evidenceSelection.ts';
import { fileRecord } from '../support/anecdotal/fileRecord.ts';
import { isOpen } from '../support/anecdotal/newAdviser.ts';
import { knownBorrowers } from './borrowerReach.ts';
import { isUnreturned } from './requestRows.ts';
import { stampOf } from './times.ts';

type Late = AccountableStudent & { since: string; late_items: string };

/** Learners with something overdue, the longest first, and all that they still have. */
export function accountableStudents(call: Call): AccountableStudent[] {
  return lateLearners(call).map(({ since, late_items, ...student }) => student);
}

/**
 * Requests and active transactions are joined into one row per item line, then grouped by learner.
 * HAVING looks at the earliest due time, so one late item is enough to be listed, and the summary
 * and the unit count then cover the items not yet due as well. For late_items, iif turns those
 * into NULL, which group_concat leaves out.
 */
function lateLearners(call: Call): Late[] {
  const { db, viewer, now } = call;
  const present = stampOf(now);
  const rows = db.all<Late>(
    `SELECT b.id AS student_id, b.list_name AS student_name, b.lrn, group_concat(w.name, ', ') AS items_summary,
       group_concat(iif(w.due < :now, w.name, NULL), ', ') AS late_items, SUM(w.units) AS outstanding_item_count, MIN(w.due) AS since
     FROM (
       SELECT r.borrower_learner_id AS learner, i.name, q.quantity AS units, r.return_due_date AS due
       FROM borrowing_requests r JOIN borrowing_request_items q ON q.request_id = r.id
       JOIN inventory_items i ON i.id = q.item_id WHERE r.school_id = :school AND ${isUnreturned}
       UNION ALL
       SELECT x.borrower_learner_id, i.name, x.quantity, x.due_time
       FROM inventory_transactions x JOIN inventory_items i ON i.id = x.item_id
       WHERE x.school_id = :school AND x.status = 'active'
     ) w JOIN learners b ON b.id = w.learner
     WHERE :known IS NULL OR b.id IN (SELECT value FROM json_each(:known))
     GROUP BY b.id HAVING MIN(w.due) < :now ORDER BY since, b.id`,
    { ...knownBorrowers(call), school: viewer.school_id, now: present },
  );
  // Only the date parts count here, while the query compares whole times: what was due earlier
  // today is listed already, with both dates the same.
  return rows.map((row) => ({
    ...row,
    days_overdue: daysBetween(row.since.slice(0, 10), present.slice(0, 10)),
  }));
}

/** Where the anecdotal records about what learners haven't brought back come from. */
export const overdueProperty = 'overdue_property';

/** One open anecdotal record for each learner who still has something; who has brought it back meanwhile gets none. */
export function recommendSupport(call: Call): RecommendationReply {
  const { db, viewer, now } = call;
  const { student_ids, reason } = readFields(call.body, { student_ids: ids, reason: text(2_000) });
  if (student_ids.length === 0) throw invalid({ student_ids: ['Choose at least one learner.'] });
  // A learner sent twice counts once, which the counts below rely on.
  const chosen = new Set(student_ids);
  // Read anew instead of relying on the page that was sent: whoever has returned everything late,
  // or is beyond the caller's reach, drops out here.
  const listed = lateLearners(call).filter(({ student_id }) => chosen.has(student_id));
  const without = listed.filter((learner) => !hasRecord(call, learner.student_id));
  const created: AccountableStudent[] = [];
  for (const learner of without) {
    const { student_id, late_items } = learner;
    const place = placeOf(db, student_id, viewer.school_year_id);
    const [section] = place ? sectionRows(db, [place.section_id]) : [];
    // Without a class in this school year there is no section to file under. The learner stays out
    // of created and is counted in the message instead.
    if (!section) continue;
    created.push(learner);
    fileRecord(call, section, [student_id], {
      creator_context: overdueProperty,
      incident_level: 'minor',
      offense_category: 'Overdue school property',
      observation_date: manilaDate(now),
      narrative_description: `Not returned when due: ${late_items}.`,
      action_taken: 'Recommended for learner support.',
      recommendations_notes: reason,
      evidence_selection: JSON.stringify(readSelection({ type: 'none' })),
    });
  }
  // Each count is the loss at one step. With 5 chosen, 4 still late, 3 of them without a record
  // and 2 of those in a class, the message says 2 records created and gives 1 for each reason.
  const skipped = [
    [listed.length - without.length, 'already had one'],
    [without.length - created.length, 'in no class of this school year'],
    [chosen.size - listed.length, 'no longer had anything overdue'],
  ] as const;
  const notes = skipped.flatMap(([count, why]) => (count > 0 ? [`${count} ${why}`] : []));
  const records = created.length === 1 ? 'record' : 'records';
  const message = `${created.length} learner-support ${records} created${notes.length > 0 ? `; ${notes.join(', ')}` : ''}.`;
  return { created_student_ids: created.map(({ student_id }) => student_id), message };
}

/**
 * Only an open record of this school year with the same creator_context counts, so a closed one or
 * last year's doesn't stop a new one. Filing must keep writing overdueProperty there, or a second
 * request would file again.
 */
const hasRecord = ({ db, viewer }: Call, learner: number): boolean =>
  db.get(
    `SELECT 1 FROM anecdotal_learners l JOIN anecdotal_records r ON r.id = l.record_id
     WHERE l.learner_id = ? AND r.school_year_id = ? AND r.creator_context = ? AND ${isOpen}`,
    [learner, viewer.school_year_id, overdueProperty],
  ) !== undefined;
