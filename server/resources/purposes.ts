import type { Call } from '../core/request.ts';

/** For how many borrowers a purpose must have been noted before others are offered it: it may say something personal. */
const commonFrom = 3;

/** What borrowing was for before, the most frequent first; a learner finds the own purposes and the common ones. */
export function purposesFor({ db, viewer }: Call, learner: number | null = null): { purpose: string }[] {
  return db.all<{ purpose: string }>(
    `SELECT purpose FROM (
       SELECT purpose, borrower_learner_id AS learner, borrower_user_id AS user FROM borrowing_requests
         WHERE school_id = :school AND purpose IS NOT NULL
       UNION ALL SELECT purpose, borrower_learner_id, borrower_user_id FROM inventory_transactions
         WHERE school_id = :school AND purpose IS NOT NULL
     )
     GROUP BY purpose
     HAVING :learner IS NULL OR SUM(learner IS :learner) > 0
       OR COUNT(DISTINCT COALESCE(learner, -user)) >= ${commonFrom}
     ORDER BY COUNT(*) DESC, purpose LIMIT 50`,
    { school: viewer.school_id, learner },
  );
}
