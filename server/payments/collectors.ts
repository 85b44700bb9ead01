/*
 * Keeps the list of teachers who collect for all classes in one school year, and offers those who
 * can be put on it. One SQL condition decides both who is offered and who counts as a collector,
 * so the two lists agree on who is eligible. Saving replaces the whole list of the year at once,
 * after checking every number against the candidates.
 */
import type { PaymentsWorkspace } from '../../src/payments/records.ts';
import type { Routes } from '../core/api.ts';
import { paymentReaders } from '../core/callers.ts';
import { changesOf } from '../core/changes.ts';
import { forbidden, invalid } from '../core/errors.ts';
import { ids, readFields } from '../core/fields.ts';
import type { Call } from '../core/request.ts';
import { designationsInForce, isServing } from '../directory/employment.ts';
import { governsPayments, opensPayments } from './access.ts';
import { inYearOfForm } from './schoolYear.ts';

/** Teachers who receive the money of every class. */
export const collectorRoutes: Routes = {
  'PUT /payments/collectors': paymentReaders(inYearOfForm(designate)),
};

/** In SQL: whether the account `u` of the teacher `t` can be a collector. The payments aren't open to all offices. */
const mayCollect = `u.is_active = 1 AND ${isServing} AND ${opensPayments}`;

/** Who has left collects no more, and could not be taken off a list that doesn't offer them. */
export function collectorsOf({ db, viewer }: Call): number[] {
  return db
    .all<{ id: number }>(
      `SELECT u.id FROM payment_collectors c JOIN users u ON u.id = c.user_id JOIN teachers t ON t.id = u.teacher_id
       WHERE c.school_id = ? AND c.school_year_id = ? AND ${mayCollect} ORDER BY u.id`,
      [viewer.school_id, viewer.school_year_id],
    )
    .map(({ id }) => id);
}

/**
 * The designations in force are shown, and the teacher's position where there are none.
 */
export function candidatesOf({ db, viewer }: Call): PaymentsWorkspace['collector_candidates'] {
  return db.all(
    `SELECT u.id, t.list_name AS name, t.employee_id, COALESCE(${designationsInForce}, t.position)
       AS designation
     FROM users u JOIN teachers t ON t.id = u.teacher_id
     WHERE t.school_id = ? AND ${mayCollect} ORDER BY t.sort_name`,
    [viewer.school_id],
  );
}

/**
 * The body holds the complete new list, not additions: who is missing from it is taken off, and an
 * empty list leaves nobody.
 */
function designate(call: Call): null {
  const { db, viewer } = call;
  if (!governsPayments(viewer)) throw forbidden();
  const { user_ids } = readFields(call.body, { user_ids: ids });
  const candidates = candidatesOf(call);
  const teachers = new Set(candidates.map((candidate) => candidate.id));
  if (user_ids.some((user) => !teachers.has(user))) {
    throw invalid({ user_ids: ['Choose teachers of this school.'] });
  }
  const sent = { formerValues: call.formerValues, body: { user_ids } };
  const former = collectorsOf(call);
  // An unchanged list ends here, with no rows rewritten and no details in the event.
  if (!('user_ids' in changesOf(sent, { user_ids: former }))) return null;
  // Both lists are named in the order of the candidates, not as sent, so the two sides of the
  // arrow are easy to compare.
  const [were, are] = [former, user_ids].map(
    (users) =>
      candidates
        .filter(({ id: user }) => users.includes(user))
        .map(({ name }) => name)
        .join('; ') || 'nobody',
  );
  call.event.details = `${were} → ${are}`;
  // This also clears rows of teachers whom collectorsOf leaves out because they are no longer
  // eligible.
  db.run('DELETE FROM payment_collectors WHERE school_id = ? AND school_year_id = ?', [
    viewer.school_id,
    viewer.school_year_id,
  ]);
  // A number sent twice gives one row: 4, 4, 7 inserts 4 and 7.
  for (const user of new Set(user_ids)) {
    db.run('INSERT INTO payment_collectors VALUES (?, ?, ?)', [
      viewer.school_id,
      viewer.school_year_id,
      user,
    ]);
  }
  return null;
}
