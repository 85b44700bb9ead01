import type { Database } from '../core/database.ts';
import { distinct, groupedBy } from '../core/lists.ts';
import { perhapsGiven } from '../core/takeOver.ts';
import { isInForce } from '../scheduling/standing.ts';
import { subjectTeachers } from '../scheduling/subjectTeachers.ts';
import { uniteCopies } from './formerCopies.ts';
import { keepEarlierGrades, type Release } from './formerReleases.ts';

type Load = {
  id: number;
  section_id: number;
  subject_id: number;
  teacher_id: number;
  school_year_id: number;
  /** The record that its section has of the subject. */
  record: number;
  /** Its teacher had set that families see grades before they are final. */
  shows: 0 | 1;
};
/** The loads of one record, of which there was one for each teacher, as the pages had them: by their first terms. */
type Loads = [Load, ...Load[]];

const terms = [1, 2, 3];

/**
 * Until the release of December 2026, each teacher had a class record of the subject. They become one, in which released
 * grades stay as they are.
 */
export function recordsOfFormerLoads(db: Database, today: string): void {
  db.define('today', () => today);
  db.run(
    'INSERT INTO class_records SELECT MIN(id), section_id, subject_id FROM teaching_loads GROUP BY section_id, subject_id',
  );
  db.run(
    'INSERT INTO assessment_numbers (id) SELECT id FROM grade_items UNION SELECT item_id FROM grade_scores',
  );
  db.run("UPDATE sqlite_sequence SET seq = seq + ? WHERE name = 'assessment_numbers'", [perhapsGiven]);
  const loads = db.all<Load>(
    `SELECT l.*, s.school_year_id, r.id AS record, COALESCE(f.show_partial_grades, 0) AS shows
     FROM teaching_loads l JOIN sections s ON s.id = l.section_id
     JOIN class_records r ON r.section_id = l.section_id AND r.subject_id = l.subject_id
     LEFT JOIN former.load_settings f ON f.load_id = l.id
     ORDER BY (SELECT MIN(term) FROM (
       SELECT period AS term FROM grade_items WHERE load_id = l.id
       UNION ALL SELECT term FROM schedule_entries WHERE section_id = l.section_id AND subject_id = l.subject_id
         AND teacher_id = l.teacher_id AND ${isInForce})), l.id`,
  );
  db.run('DELETE FROM load_settings');
  const records = [...groupedBy(loads, ({ record }) => record).values()];
  const inTerms = records.flatMap((own) => terms.map((period) => ({ own, period })));
  // Who teaches again since today has only shared assessments in the class: the record is still the former teacher's.
  const found = inTerms.map((one) => ({ ...one, counting: countingLoads(db, one.own, one.period, today) }));
  placeSharedItems(db);
  for (const { own, period, counting } of found) unite(db, own, period, counting);
  uniteCopies(db);
  db.run(
    `UPDATE notifications SET path = replace(path, 'load=' || l.id || '&', 'load=' || r.id || '&')
     FROM teaching_loads l JOIN class_records r ON r.section_id = l.section_id AND r.subject_id = l.subject_id AND r.id <> l.id
     WHERE path LIKE '/class-record?load=%' AND l.id = CAST(substr(path, 20) AS INTEGER)`,
  );
  db.run(
    `UPDATE grade_items SET item_scope = 'shared' WHERE id IN (SELECT id FROM grade_items GROUP BY id HAVING COUNT(*) > 1)`,
  );
  // What counts attendance goes by the hours of one section.
  db.run(
    `UPDATE grade_items SET attendance_schedule_id = NULL WHERE attendance_schedule_id IS NOT NULL
       AND (SELECT section_id FROM teaching_loads WHERE id = load_id)
         <> (SELECT section_id FROM schedule_entries WHERE id = attendance_schedule_id)`,
  );
  db.run(
    `UPDATE grade_scores SET highest_possible_score = (SELECT highest_possible_score FROM grade_items WHERE id = item_id)
     WHERE highest_possible_score IS NULL AND item_id IN (SELECT id FROM grade_items WHERE item_scope = 'shared')`,
  );
}

/**
 * A shared assessment stood in one load, and showed in those that its teacher had of the other subsections: where they
 * teach or have assessments or released grades, and where nobody has gone on with the record yet. Whoever did had the scores
 * of the class copied, so they no longer stand here but for learners of several classes.
 */
function placeSharedItems(db: Database): void {
  const places = db.all<{ id: number; load_id: number; other: number }>(
    `SELECT i.id, i.load_id, o.id AS other
     FROM grade_items i JOIN teaching_loads l ON l.id = i.load_id JOIN sections s ON s.id = l.section_id
     JOIN teaching_loads o ON o.teacher_id = l.teacher_id AND o.subject_id = l.subject_id AND o.id <> l.id
     JOIN sections t ON t.id = o.section_id AND t.school_year_id = s.school_year_id AND t.school_id = s.school_id
       AND t.grade_level_id = s.grade_level_id AND t.base_name = s.base_name
     WHERE i.item_scope = 'shared' AND (
       EXISTS (SELECT 1 FROM grade_items x WHERE x.load_id = o.id AND x.period = i.period)
       OR EXISTS (SELECT 1 FROM finalized_terms f WHERE f.load_id = o.id AND f.period = i.period)
       OR EXISTS (SELECT 1 FROM schedule_entries WHERE section_id = o.section_id AND subject_id = o.subject_id
         AND teacher_id = o.teacher_id AND term = i.period AND ${isInForce})
       OR EXISTS (SELECT 1 FROM grade_scores g JOIN class_lists c ON c.learner_id = g.learner_id
         WHERE g.item_id = i.id AND g.score IS NOT NULL AND c.section_id = o.section_id
           AND (NOT EXISTS (SELECT 1 FROM teaching_loads n JOIN grade_items x ON x.load_id = n.id AND x.period = i.period
               WHERE n.section_id = o.section_id AND n.subject_id = o.subject_id)
             OR NOT EXISTS (SELECT 1 FROM enrollments e WHERE e.learner_id = g.learner_id
               AND e.school_year_id = t.school_year_id AND e.section_id <> o.section_id))))`,
  );
  const columns = db
    .all<{ name: string }>("SELECT name FROM pragma_table_info('grade_items')")
    .map(({ name }) => name)
    .join();
  for (const { id, load_id, other } of places) {
    db.run(
      `INSERT INTO grade_items (${columns})
       SELECT ${columns.replace(/\bload_id\b/, ':other')} FROM grade_items WHERE id = :id AND load_id = :load_id`,
      { other, id, load_id },
    );
  }
}

/**
 * Of one term, the assessments of all teachers come together, with the weights of who has the class now. Released grades
 * follow from one teacher's alone: the others' are kept under another load.
 */
function unite(db: Database, loads: Loads, period: number, inUse: Load[]): void {
  const [{ record }] = loads;
  const released = loads.length > 1 && releasedOf(db, loads, period);
  const counting = released ? [released] : inUse;
  const [main] = counting;
  if (main && main.id !== record) {
    for (const table of ['load_weights', 'finalized_terms', 'withdrawn_grades', 'grade_items']) {
      const move = (from: number, to: number) =>
        db.run(`UPDATE ${table} SET load_id = ? WHERE load_id = ? AND period = ?`, [to, from, period]);
      move(record, 0);
      move(main.id, record);
      move(0, main.id);
    }
  }
  if (!released && loads.length > 1) {
    for (const table of ['load_weights', 'withdrawn_grades', 'grade_items'])
      bringTogether(db, table, record, period);
  }
  // Nobody sees more than before.
  if (counting.every(({ shows }) => shows))
    db.run('INSERT INTO load_settings (load_id, period, show_partial_grades) VALUES (?, ?, 1)', [
      record,
      period,
    ]);
}

/** What the record has already stays as it is there. */
function bringTogether(db: Database, table: string, record: number, period: number): void {
  db.run(
    `UPDATE OR IGNORE ${table} SET load_id = :record WHERE period = :period AND load_id IN (${otherLoads})`,
    { record, period },
  );
}

/** In SQL, those of the same section and subject. */
const otherLoads = `SELECT l.id FROM class_records r
  JOIN teaching_loads l ON l.section_id = r.section_id AND l.subject_id = r.subject_id AND l.id <> r.id WHERE r.id = :record`;

/**
 * Once released grades are reopened, what the other teachers had entered beside them counts, too. Answers the titles of these
 * assessments.
 */
export function takeInFormerItems(db: Database, record: number, period: number): string[] {
  const stored = () =>
    db.all<{ id: number; title: string }>(
      'SELECT id, title FROM grade_items WHERE load_id = ? AND period = ? ORDER BY id',
      [record, period],
    );
  const own = stored().map(({ id }) => id);
  bringTogether(db, 'grade_items', record, period);
  // Those that the record has, too.
  db.run(`DELETE FROM grade_items WHERE period = :period AND load_id IN (${otherLoads})`, { record, period });
  const added = stored().filter(({ id }) => !own.includes(id));
  if (added.length > 0) uniteCopies(db, { record, period });
  return added.map(({ title }) => title);
}

/** Whose released grades the pages have shown: those of the last load. Who has none there keeps that of an earlier one. */
function releasedOf(db: Database, loads: Loads, period: number): Load | undefined {
  const rows = db.all<Release>(
    `SELECT * FROM finalized_terms WHERE period = ? AND load_id IN (${loads.map(({ id }) => id)})`,
    [period],
  );
  const inOrder = loads.flatMap(({ id }) => rows.filter(({ load_id }) => load_id === id));
  const [last, ...earlier] = inOrder.reverse();
  if (last && earlier.length > 0) keepEarlierGrades(db, last, earlier);
  return loads.find(({ id }) => id === last?.load_id);
}

/**
 * Those with assessments in the term, before all that of who has the class now, then who has set weights last; without any,
 * theirs.
 */
function countingLoads(db: Database, loads: Loads, period: number, today: string): Load[] {
  const [first] = loads;
  if (loads.length === 1) return loads;
  const present = subjectTeachers(db, first.school_year_id)({ ...first, period }, today);
  const theirs = present.flatMap((teacher) => loads.filter(({ teacher_id }) => teacher_id === teacher));
  const having = (table: string) => {
    const rows = db.all<{ load_id: number }>(
      `SELECT load_id FROM ${table} WHERE period = ? AND load_id IN (${loads.map(({ id }) => id)})
       GROUP BY load_id ORDER BY MAX(recorded_at) DESC`,
      [period],
    );
    return rows.flatMap(({ load_id }) => loads.filter(({ id }) => id === load_id));
  };
  const weighed = having('load_weights');
  const filled = having('grade_items');
  const inOrder = distinct([...theirs, ...weighed, ...loads], ({ id }) => id);
  const known = filled.length > 0 ? filled : weighed;
  return known.length > 0 ? inOrder.filter((load) => known.includes(load)) : inOrder.slice(0, 1);
}
