import type { Database } from '../core/database.ts';
import { groupedBy } from '../core/lists.ts';

type Item = { id: number; load_id: number; recorded: string; looks: string };
type Found = Item & { scores: Set<string> };

/**
 * Formerly a shared assessment was copied with its scores when one of its classes changed hands, at times again and again.
 * The copies become one: they look alike, and have a score of the same learner and moment, or stand empty beside it. What
 * has been released stays as it is.
 */
export function uniteCopies(db: Database): void {
  const items = db.all<Item>(
    `SELECT i.id, i.load_id, i.recorded_at AS recorded,
       json_array(s.school_year_id, s.school_id, s.grade_level_id, s.base_name, l.subject_id, i.period, i.component, i.exam_type,
         i.exam_id, i.title, i.description, i.highest_possible_score, i.date_given, i.time_given, i.rubric_criteria) AS looks
     FROM grade_items i JOIN class_records l ON l.id = i.load_id JOIN sections s ON s.id = l.section_id
     WHERE i.source_type = 'manual'
       AND NOT EXISTS (SELECT 1 FROM finalized_terms f WHERE f.load_id = i.load_id AND f.period = i.period)
     ORDER BY i.id`,
  );
  for (const alike of groupedBy(items, ({ looks }) => looks).values()) {
    if (new Set(alike.map(({ id }) => id)).size < 2) continue;
    const known: Found[] = [];
    for (const item of alike) {
      const own = { ...item, scores: scoresOf(db, item.id) };
      const original = known.find((other) => other.id !== own.id && isCopy(own, other));
      if (original) {
        uniteInto(db, own, original);
        for (const score of own.scores) original.scores.add(score);
      } else known.push(own);
    }
  }
}

const scoresOf = (db: Database, item: number): Set<string> =>
  new Set(
    db
      .all<{ score: string }>(
        "SELECT learner_id || ' ' || recorded_at AS score FROM grade_scores WHERE item_id = ?",
        [item],
      )
      .map(({ score }) => score),
  );

const isCopy = (one: Found, other: Found): boolean =>
  [...one.scores].some((score) => other.scores.has(score)) ||
  (one.load_id === other.load_id && (one.scores.size === 0 || other.scores.size === 0));

/** Of each learner the newest score stays. */
function uniteInto(db: Database, { id: copy }: Item, { id }: Item): void {
  db.run(
    `INSERT INTO grade_scores SELECT :id, learner_id, score, highest_possible_score, rubric_scores, recorded_at
     FROM grade_scores WHERE item_id = :copy
     ON CONFLICT (item_id, learner_id) DO UPDATE SET score = excluded.score, rubric_scores = excluded.rubric_scores,
       highest_possible_score = excluded.highest_possible_score, recorded_at = excluded.recorded_at
     WHERE excluded.recorded_at > grade_scores.recorded_at`,
    { id, copy },
  );
  db.run('DELETE FROM grade_scores WHERE item_id = ?', [copy]);
  db.run("UPDATE OR IGNORE grade_items SET id = ?, item_scope = 'shared' WHERE id = ?", [id, copy]);
  db.run('DELETE FROM grade_items WHERE id = ?', [copy]);
  db.run('DELETE FROM assessment_numbers WHERE id = ?', [copy]);
}
