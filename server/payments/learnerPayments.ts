import type { PaymentProfile } from '../../src/directory/learner/records.ts';
import { percentage } from '../attendance/dayResult.ts';
import type { Call } from '../core/request.ts';

/** How much of the approved contributions has been paid for a learner; a family's own counts for each of its children. */
export function paymentProfile({ db, viewer }: Call, learner: number): PaymentProfile {
  const rows = db.all<{ category: string; due: number; paid: number }>(
    `SELECT c.category_type AS category, SUM(c.amount) AS due, SUM(MIN(c.amount, COALESCE(
       (SELECT SUM(p.amount) FROM payments p WHERE p.category_id = c.id
          AND (p.learner_id = :learner OR (c.is_per_parent AND p.learner_id IN (
            SELECT learner_id FROM family_links WHERE parent_id =
              (SELECT MIN(parent_id) FROM family_links WHERE learner_id = :learner))))), 0))) AS paid
     FROM payment_categories c
     WHERE c.school_id = :school AND c.school_year_id = :year AND c.status = 'approved'
     GROUP BY c.category_type ORDER BY c.category_type`,
    { learner, school: viewer.school_id, year: viewer.school_year_id },
  );
  return {
    categories: rows.map(({ category, due, paid }) => ({
      category,
      percentage: percentage(paid, due),
      paid,
    })),
    total_contributions: rows.reduce((sum, { paid }) => sum + paid, 0),
  };
}
