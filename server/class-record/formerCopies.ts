import type { Database } from '../core/database.ts';
import { groupedBy } from '../core/lists.ts';

type Entry = {
  id: number;
  is_shared: 0 | 1;
  is_counted: 0 | 1;
  is_handed_over: 0 | 1;
  /** Copies were made several at a time; whoever adds assessments adds one. */
  is_one_of_many: 0 | 1;
  looks: string;
};
type Score = { learner: number; score: number | null; at: string; has_moved: 0 | 1 };
/** An assessment as it stands in one or several records. */
type Found = {
  id: number;
  is_counted: boolean;
  is_handed_over: boolean;
  scores: Map<number, Score>;
  /** The learners of each record that has it in a released term. */
  released: Map<number, number[]>;
};

type Alike = { wereShared: boolean; haveOneOriginal: boolean };

/**
 * Formerly a shared assessment was copied with its scores when one of its classes changed hands, at times again and again.
 * The copies become one with it, but for what a released grade follows from: those are left until its term is reopened.
 */
export function uniteCopies(db: Database, only?: { record: number; period: number }): void {
  const entries = db.all<Entry>(
    `SELECT i.id, i.item_scope = 'shared' AS is_shared, i.source_type = 'attendance' AS is_counted,
       (SELECT COUNT(*) FROM teaching_loads WHERE section_id = l.section_id AND subject_id = l.subject_id) > 1 AS is_handed_over,
       COUNT(*) OVER (PARTITION BY i.load_id, i.period, i.recorded_at) > 1 AS is_one_of_many,
       json_array(s.school_year_id, s.school_id, s.grade_level_id, s.base_name, l.subject_id, i.period, i.component, i.exam_type,
         i.exam_id, i.title, i.description, i.highest_possible_score, i.date_given, i.time_given, i.rubric_criteria,
         i.attendance_schedule_id, i.attendance_end_date, i.attendance_counted_to) AS looks
     FROM grade_items i JOIN teaching_loads l ON l.id = i.load_id JOIN sections s ON s.id = l.section_id
     ${only ? 'WHERE i.load_id = :record AND i.period = :period' : ''} ORDER BY i.id`,
    only,
  );
  for (const alike of groupedBy(entries, ({ looks }) => looks).values()) {
    const numbers = groupedBy(alike, ({ id }) => id);
    if (numbers.size < 2) continue;
    const originals = [...numbers.values()].filter((own) =>
      own.every(({ is_one_of_many }) => !is_one_of_many),
    );
    const wereShared = originals.length < numbers.size || alike.some(({ is_shared }) => is_shared);
    let known: Found[] = [];
    for (const own of numbers.values()) {
      let one = foundAs(db, own);
      for (const other of known) {
        if (!isCopy(one, other, { wereShared, haveOneOriginal: originals.length === 1 })) continue;
        const united = unitedWith(one, other);
        if (!isSameWhereReleased(one, other, united)) continue;
        storeAs(db, other.id, one.id);
        known = known.filter((before) => before !== other);
        one = united;
      }
      known.push(one);
    }
  }
}

function foundAs(db: Database, entries: [Entry, ...Entry[]]): Found {
  const [{ id, is_counted }] = entries;
  const scores = db.all<Score>(
    `SELECT learner_id AS learner, score, recorded_at AS at,
       EXISTS (SELECT 1 FROM enrollments e JOIN enrollments o ON o.learner_id = e.learner_id
         AND o.school_year_id = e.school_year_id AND o.section_id <> e.section_id WHERE e.learner_id = g.learner_id) AS has_moved
     FROM grade_scores g WHERE item_id = ?`,
    [id],
  );
  const released = db.all<{ record: number; learners: string }>(
    `SELECT f.load_id AS record, (SELECT json_group_array(id) FROM (
         SELECT CAST(key AS INTEGER) AS id FROM json_each(f.grades)
         UNION SELECT learner_id FROM class_lists WHERE section_id = l.section_id)) AS learners
     FROM grade_items i JOIN finalized_terms f ON f.load_id = i.load_id AND f.period = i.period
     JOIN class_records l ON l.id = f.load_id WHERE i.id = ?`,
    [id],
  );
  return {
    id,
    is_counted: is_counted === 1,
    is_handed_over: entries.some(({ is_handed_over }) => is_handed_over),
    scores: new Map(scores.map((score) => [score.learner, score])),
    released: new Map(released.map(({ record, learners }) => [record, JSON.parse(learners)])),
  };
}

/**
 * Of two that look alike. Where there may be several originals, a copy has kept the moments of its scores; only who has been
 * in both classes may have another score since.
 */
function isCopy(one: Found, other: Found, { wereShared, haveOneOriginal }: Alike): boolean {
  const isHandedOver = wereShared && (one.is_handed_over || other.is_handed_over);
  if (one.is_counted || (isHandedOver && haveOneOriginal)) return true;
  const both = [...one.scores.values()].flatMap((own) => {
    const same = other.scores.get(own.learner);
    return same ? [{ ...own, isKept: own.at === same.at && own.score === same.score }] : [];
  });
  return (
    both.every(({ isKept, has_moved }) => isKept || has_moved) &&
    (isHandedOver || both.some(({ isKept }) => isKept))
  );
}

/** Of each learner the newest score stays. */
function unitedWith(copy: Found, original: Found): Found {
  const scores = new Map(original.scores);
  for (const [learner, score] of copy.scores) {
    if (score.at > (scores.get(learner)?.at ?? '')) scores.set(learner, score);
  }
  return {
    ...original,
    is_handed_over: original.is_handed_over || copy.is_handed_over,
    scores,
    released: new Map([...copy.released, ...original.released]),
  };
}

/** What is released follows from the same scores as before. */
const isSameWhereReleased = (one: Found, other: Found, united: Found): boolean =>
  [...united.released].every(([record, learners]) => {
    const own = [one, other].filter(({ released }) => released.has(record));
    return learners.every((learner) => {
      const before = own.flatMap(({ scores }) => scores.get(learner)?.score ?? []);
      return before.join() === String(united.scores.get(learner)?.score ?? '');
    });
  });

function storeAs(db: Database, id: number, copy: number): void {
  db.run(
    `INSERT INTO grade_scores (item_id, learner_id, score, highest_possible_score, rubric_scores, is_imported, recorded_at)
     SELECT :id, learner_id, score, highest_possible_score, rubric_scores, is_imported, recorded_at FROM grade_scores WHERE item_id = :copy
     ON CONFLICT (item_id, learner_id) DO UPDATE SET score = excluded.score, rubric_scores = excluded.rubric_scores,
       highest_possible_score = excluded.highest_possible_score, is_imported = excluded.is_imported,
       recorded_at = excluded.recorded_at
     WHERE excluded.recorded_at > grade_scores.recorded_at`,
    { id, copy },
  );
  db.run('DELETE FROM grade_scores WHERE item_id = ?', [copy]);
  db.run('UPDATE OR IGNORE grade_items SET id = ? WHERE id = ?', [id, copy]);
  db.run('DELETE FROM grade_items WHERE id = ?', [copy]);
  db.run('INSERT OR REPLACE INTO assessment_numbers (id, united_with) VALUES (?, ?)', [copy, id]);
  db.run('UPDATE assessment_numbers SET united_with = ? WHERE united_with = ?', [id, copy]);
}
