import type { Database } from '../core/database.ts';

/** Every how many school days the learners stay away on top of the days that they miss already. */
const rhythms = [5, 9];

/** The learners of a class who miss the most days miss so many more that their adviser must talk to them. */
export function letSomeStayAway(db: Database, sectionId: number): void {
  const learners = db.all<{ learner_id: number }>(
    `SELECT learner_id FROM attendance_marks WHERE section_id = ? AND status = 'absent'
     GROUP BY learner_id ORDER BY COUNT(DISTINCT date) DESC, learner_id LIMIT ?`,
    [sectionId, rhythms.length],
  );
  for (const [index, { learner_id }] of learners.entries()) {
    db.run(
      `WITH days AS (
         SELECT date, ROW_NUMBER() OVER (ORDER BY date DESC) AS number
         FROM attendance_marks WHERE learner_id = :learner GROUP BY date
       )
       UPDATE attendance_marks SET status = 'absent', time_in = NULL
       WHERE learner_id = :learner AND date IN (SELECT date FROM days WHERE number % :rhythm = 2)`,
      { learner: learner_id, rhythm: rhythms[index] ?? 0 },
    );
  }
}
