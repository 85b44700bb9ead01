import { manilaDate } from '../core/clock.ts';
import type { Database } from '../core/database.ts';
import { distinct, groupedBy } from '../core/lists.ts';
import { subjectTeachers } from '../scheduling/subjectTeachers.ts';
import { uniteCopies } from './formerCopies.ts';

type Load = {
  id: number;
  section_id: number;
  subject_id: number;
  teacher_id: number;
  school_year_id: number;
  /** The record that its section has of the subject. */
  record: number;
};
type Term = { load_id: number; period: number };

/**
 * Until the release of December 2026, each teacher had a class record of the subject. They become one, in which released
 * grades stay as they are.
 */
export function recordsOfFormerLoads(db: Database): void {
  db.run(
    'INSERT INTO class_records SELECT MIN(id), section_id, subject_id FROM teaching_loads GROUP BY section_id, subject_id',
  );
  db.run('INSERT OR IGNORE INTO assessment_numbers SELECT DISTINCT id FROM grade_items');
  const loads = db.all<Load>(
    `SELECT l.*, s.school_year_id, r.id AS record FROM teaching_loads l JOIN sections s ON s.id = l.section_id
     JOIN class_records r ON r.section_id = l.section_id AND r.subject_id = l.subject_id ORDER BY l.id`,
  );
  const released = db.all<Term & { learners: number }>(
    `SELECT load_id, period, (SELECT COUNT(*) FROM json_each(grades)) AS learners FROM finalized_terms
     ORDER BY learners DESC, load_id DESC`,
  );
  shareItems(db, released);
  keepShownTerms(db, loads);
  for (const own of groupedBy(loads, ({ record }) => record).values()) {
    if (own.length > 1) for (const period of [1, 2, 3]) unite(db, own, period, released);
  }
  uniteCopies(db);
  db.run(
    `UPDATE grade_scores SET highest_possible_score = (SELECT highest_possible_score FROM grade_items WHERE id = item_id)
     WHERE highest_possible_score IS NULL AND item_id IN (SELECT id FROM grade_items WHERE item_scope = 'shared')`,
  );
}

const isWith = (load: Pick<Load, 'id'>, period: number) => (one: Term) =>
  one.load_id === load.id && one.period === period;

/**
 * A shared assessment stood in one load and showed in the teacher's other subsections. What counts attendance has scores
 * in its own class only, and in others that a learner of it was released in.
 */
function shareItems(db: Database, released: Term[]): void {
  const places = db.all<Term & { id: number; load: number; counts: 0 | 1 }>(
    `SELECT i.id, i.load_id, i.period, o.id AS load, i.source_type = 'manual' AS counts
     FROM grade_items i JOIN teaching_loads l ON l.id = i.load_id JOIN sections s ON s.id = l.section_id
     JOIN teaching_loads o ON o.teacher_id = l.teacher_id AND o.subject_id = l.subject_id AND o.id <> l.id
     JOIN sections t ON t.id = o.section_id AND t.school_year_id = s.school_year_id AND t.school_id = s.school_id
       AND t.grade_level_id = s.grade_level_id AND t.base_name = s.base_name
     WHERE i.item_scope = 'shared' AND (
       EXISTS (SELECT 1 FROM schedule_entries e WHERE e.section_id = o.section_id AND e.subject_id = o.subject_id
         AND e.teacher_id = o.teacher_id AND e.term = i.period AND COALESCE(e.effective_end >= e.effective_start, 1))
       OR EXISTS (SELECT 1 FROM grade_items x WHERE x.load_id = o.id AND x.period = i.period))`,
  );
  const columns = db
    .all<{ name: string }>("SELECT name FROM pragma_table_info('grade_items')")
    .map(({ name }) => name)
    .join();
  for (const { id, load_id, load, period, counts } of places) {
    if (!counts && !released.some(isWith({ id: load }, period))) continue;
    db.run(
      `INSERT OR IGNORE INTO grade_items (${columns})
       SELECT ${columns.replace(/\bload_id\b/, ':load')} FROM grade_items WHERE id = :id AND load_id = :load_id`,
      { load, id, load_id },
    );
  }
}

/** Families go on seeing a term only if all who have assessments in it had shown theirs. */
function keepShownTerms(db: Database, loads: Load[]): void {
  const shown = new Set(
    db
      .all<{ id: number }>('SELECT load_id AS id FROM former.load_settings WHERE show_partial_grades = 1')
      .map(({ id }) => id),
  );
  db.run('DELETE FROM load_settings');
  const terms = db.all<Term>('SELECT DISTINCT load_id, period FROM grade_items');
  for (const [record, own] of groupedBy(loads, (load) => load.record)) {
    if (own.every(({ id }) => !shown.has(id))) continue;
    for (const period of [1, 2, 3]) {
      const assessed = own.filter((load) => terms.some(isWith(load, period)));
      const counting = assessed.length > 0 ? assessed : own;
      if (counting.every(({ id }) => shown.has(id)))
        db.run('INSERT INTO load_settings (load_id, period, show_partial_grades) VALUES (?, ?, 1)', [
          record,
          period,
        ]);
    }
  }
}

/**
 * Of one term, the assessments of all teachers come together, with the weights of who has the class now. Released grades
 * follow from one teacher's alone: the others' are kept under another load.
 */
function unite(db: Database, loads: Load[], period: number, released: Term[]): void {
  const [first] = loads;
  if (!first) return;
  const { record } = first;
  const final = released.find((one) => one.period === period && loads.some(({ id }) => id === one.load_id));
  const [present] = subjectTeachers(db, first.school_year_id)({ ...first, period }, manilaDate(new Date()));
  const last = final?.load_id ?? loads.find(({ teacher_id }) => teacher_id === present)?.id ?? record;
  const inOrder = distinct([last, ...loads.map(({ id }) => id)], (id) => id);
  const move = (table: string, from: number, to: number) =>
    db.run(`UPDATE OR IGNORE ${table} SET load_id = ? WHERE load_id = ? AND period = ?`, [to, from, period]);
  const tables = ['load_weights', 'finalized_terms', 'withdrawn_grades'];
  // What the record's own number has of the term makes room for what counts.
  const aside = -record;
  if (last !== record) for (const table of [...tables, 'grade_items']) move(table, record, aside);
  for (const load of inOrder) {
    const from = load === record && last !== record ? aside : load;
    for (const table of tables) move(table, from, record);
    if (!final || load === last) move('grade_items', from, record);
  }
  for (const table of [...tables, 'grade_items']) move(table, aside, last);
}
