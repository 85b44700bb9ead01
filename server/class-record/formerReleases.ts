/*
 * Merges several releases of one term into the last one. Learners whom the last release lacks get
 * their grade from an earlier one, with a summary worked out from that release's own weights,
 * policy, items and brought scores. Both go into the last release's row; the earlier rows stay
 * unchanged. The items must still stand under each release's own load_id when this runs.
 */
import type { Database } from '../core/database.ts';
import type { BroughtScores, TermRules } from './gradebook.ts';
import { type TermSummary, termSummaries } from './grades.ts';
import { itemsOf } from './items.ts';

/** A term as one teacher had released it; the columns hold JSON. */
export type Release = Record<'weights' | 'policy' | 'grades' | 'brought_scores', string> & {
  load_id: number;
  period: number;
};

/** Formerly two teachers could release the same term. Who has no grade in the last release keeps that of an earlier one. */
export function keepEarlierGrades(db: Database, last: Release, earlier: Release[]): void {
  const grades = JSON.parse(last.grades) as Record<string, number>;
  const summaries: Record<string, TermSummary> = {};
  for (const release of earlier) {
    const summaryOf = summariesIn(db, release);
    for (const [learner, grade] of Object.entries<number>(JSON.parse(release.grades))) {
      // Grades taken over in a previous round count too, so the order of the releases decides:
      // with 7: 85 in the last, then 7: 80 and 8: 90, then 8: 75, the result is 7: 85 and 8: 90.
      if (learner in grades) continue;
      grades[learner] = grade;
      summaries[learner] = summaryOf(learner);
    }
  }
  db.run('UPDATE finalized_terms SET grades = ?, earlier_grades = ? WHERE load_id = ? AND period = ?', [
    JSON.stringify(grades),
    JSON.stringify(summaries),
    last.load_id,
    last.period,
  ]);
}

function summariesIn(db: Database, release: Release): (learner: string) => TermSummary {
  const weights = JSON.parse(release.weights) as TermRules['weights'];
  const { exam_distribution } = JSON.parse(release.policy) as TermRules['policy'];
  const brought = JSON.parse(release.brought_scores) as BroughtScores;
  const items = itemsOf(db, { id: release.load_id }).filter(({ period }) => period === release.period);
  return (learner) => {
    const others = brought[learner] ?? [];
    const scores = db.all<{ id: number; score: number | null; highest: number | null }>(
      `SELECT item_id AS id, score, highest_possible_score AS highest FROM grade_scores
       WHERE learner_id = ? AND item_id IN (SELECT id FROM grade_items WHERE load_id = ? AND period = ?)`,
      [learner, release.load_id, release.period],
    );
    // In a Map the later entry wins, so a brought score replaces a stored one of the same id.
    const scoreOf = new Map([...scores, ...others].map(({ id, score }) => [id, score]));
    const highestOf = new Map(scores.map(({ id, highest }) => [id, highest]));
    return termSummaries([...items, ...others], { weights, exam_distribution })(
      (id) => scoreOf.get(id),
      (id) => highestOf.get(id),
    );
  };
}
