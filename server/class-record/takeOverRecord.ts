import type { Database } from '../core/database.ts';
import type { Call } from '../core/request.ts';
import { idList } from '../directory/reach.ts';
import { isStanding, lastTaught, standsOn } from '../scheduling/standing.ts';
import { type ItemColumns, insertItem, itemsOf } from './items.ts';
import { loadsOfSection, type OpenLoad, type SchoolYear } from './reach.ts';

type Load = Pick<OpenLoad, 'id' | 'section_id' | 'subject_id' | 'teacher_id'>;
type Taught = { section_id: number; subject_id: number; teacher_id: number; term: number };

/**
 * Gives a term's class record to the teacher who has the subject now, from whoever has no class of it left in the term.
 * Released grades stay with whoever released them.
 */
export function takeOverRecord(call: Call, taught: Taught): void {
  const { db, viewer } = call;
  const { section_id, term } = taught;
  const { next, formers, last } = handedOver(db, taught);
  if (!next || formers.length === 0) return;
  const opened = loadsOfSection(db, viewer, section_id, 'staff');
  if (!opened.some(({ id }) => id === next.id)) return;
  for (const former of formers) {
    // Who has neither classes nor assessments left may still have the weights.
    const shares = opened.find(({ id }) => id === former.id);
    if (shares) splitSharedItems(call, shares, term);
    const change = { next: next.id, former: former.id, term };
    // Who had the class before may still have older weights, but no assessments: the newer weights count.
    db.run(
      `DELETE FROM load_weights WHERE load_id = :next AND period = :term
         AND recorded_at < (SELECT recorded_at FROM load_weights WHERE load_id = :former AND period = :term)
         AND NOT EXISTS (SELECT 1 FROM grade_items WHERE load_id = :next AND period = :term)`,
      change,
    );
    const items = db.run(
      'UPDATE grade_items SET load_id = :next WHERE load_id = :former AND period = :term',
      change,
    );
    db.run(
      'UPDATE OR IGNORE load_weights SET load_id = :next WHERE load_id = :former AND period = :term',
      change,
    );
    // Those that the new teacher had already set stand.
    db.run('DELETE FROM load_weights WHERE load_id = ? AND period = ?', [former.id, term]);
    db.run(
      'UPDATE OR IGNORE withdrawn_grades SET load_id = :next WHERE load_id = :former AND period = :term',
      change,
    );
    // Families go on seeing what they saw, also when the class returns to somebody who had once chosen otherwise.
    if (former !== last) continue;
    db.run(
      `INSERT OR ${items.changes ? 'REPLACE' : 'IGNORE'} INTO load_settings (load_id, show_partial_grades)
       SELECT ?, show_partial_grades FROM load_settings WHERE load_id = ?`,
      [next.id, former.id],
    );
  }
}

/** The load of whoever has the subject now, and those whose record goes there. `last` had the classes before. */
function handedOver(db: Database, { section_id, subject_id, teacher_id, term }: Taught) {
  const loads = db.all<Load>(
    `SELECT * FROM teaching_loads l WHERE section_id = :section_id AND subject_id = :subject_id
     ORDER BY ${lastTaught(':term')} DESC`,
    { section_id, subject_id, term },
  );
  const next = loads.find((load) => load.teacher_id === teacher_id);
  if (!next || isReleased(db, next, term)) return { formers: [] };
  // Who only comes back later leaves the record to whoever teaches until then.
  const hasBegun = isTaught(db, next, term, true);
  const formers = loads.filter(
    (load) => load !== next && !isReleased(db, load, term) && !isTaught(db, load, term, hasBegun),
  );
  return { next, formers, last: loads.find((load) => load !== next) };
}

/**
 * What was planned ahead leaves the record to the former teacher until its day. A substitute has it until the classes
 * are the teacher's own again. Whoever comes first then, be it a learner, finds one record of the subject.
 */
export function takeOverWhatIsDue(call: Call): void {
  const { db, viewer } = call;
  const { school_id, school_year_id } = viewer;
  const due = db.remembered(`records to hand over ${school_id} ${school_year_id}`, () =>
    recordsOfFormers(db, viewer).filter((taught) => handedOver(db, taught).formers.length > 0),
  );
  for (const taught of due) takeOverRecord(call, taught);
}

/** The subjects that somebody has in place of a former teacher, whose record they may still be in. */
const recordsOfFormers = (db: Database, { school_id, school_year_id }: SchoolYear): Taught[] =>
  db.all(
    `SELECT DISTINCT e.section_id, e.subject_id, e.teacher_id, e.term
     FROM (SELECT * FROM schedule_entries WHERE NOT ${isStanding}) p
     JOIN sections s ON s.id = p.section_id AND s.school_id = :school_id AND s.school_year_id = :school_year_id
     JOIN (SELECT * FROM schedule_entries WHERE ${isStanding}) e ON e.section_id = p.section_id
       AND e.subject_id = p.subject_id AND e.term = p.term AND e.teacher_id <> p.teacher_id
     JOIN teaching_loads l ON l.teacher_id = p.teacher_id AND l.subject_id = p.subject_id
     WHERE (EXISTS (SELECT 1 FROM grade_items i WHERE i.load_id = l.id AND i.period = e.term
         AND (l.section_id = p.section_id OR i.item_scope = 'shared'))
       OR EXISTS (SELECT 1 FROM load_weights w WHERE w.load_id = l.id AND w.period = e.term
         AND l.section_id = p.section_id))
     AND NOT EXISTS (SELECT 1 FROM finalized_terms f WHERE f.load_id = l.id AND f.period = e.term)`,
    { school_id, school_year_id },
  );

/** Whether a teacher has a class of the subject to come or, `already`, one that goes on after today. */
function isTaught(
  db: Database,
  { section_id, subject_id, teacher_id }: Load,
  term: number,
  already = false,
): boolean {
  const taught = `SELECT 1 FROM schedule_entries WHERE ${isStanding} AND section_id = ? AND subject_id = ? AND teacher_id = ? AND term = ?
    ${already ? `AND ${standsOn('(SELECT today())')} AND ${standsOn("(SELECT date(today(), '+1 day'))")}` : ''}`;
  return db.get(taught, [section_id, subject_id, teacher_id, term]) !== undefined;
}

const isReleased = (db: Database, { id }: Load, term: number): boolean =>
  db.get('SELECT 1 FROM finalized_terms WHERE load_id = ? AND period = ?', [id, term]) !== undefined;

/** Before a section gets another name or grade: it keeps what it has shared with the subsections that it leaves. */
export function keepSharedItems(call: Call, sectionId: number): void {
  for (const load of loadsOfSection(call.db, call.viewer, sectionId, 'staff')) {
    for (const term of load.periods) splitSharedItems(call, load, term);
  }
}

/** What the section shares with other subsections becomes an assessment of its own. */
function splitSharedItems({ db, recordedAt }: Call, load: OpenLoad, term: number): void {
  const others = load.classes.filter(({ load_id }) => load_id !== load.id);
  const [heir] = others;
  if (!heir) return;
  const shared = itemsOf(db, load).filter((item) => item.item_scope === 'shared' && item.period === term);
  for (const { id, rubric_enabled: _, ...item } of shared) {
    const own = {
      ...item,
      load_id: load.id,
      item_scope: 'subsection',
      assignment_groups: JSON.stringify(item.assignment_groups),
      rubric_criteria: JSON.stringify(item.rubric_criteria),
    } as ItemColumns;
    const section = load.section_id;
    db.run(
      `INSERT INTO grade_scores SELECT :copy, learner_id, score, highest_possible_score, rubric_scores, recorded_at FROM grade_scores
       WHERE item_id = :id AND learner_id IN (SELECT learner_id FROM once_listed WHERE section_id = :section)`,
      { copy: insertItem(db, own, recordedAt), id, section },
    );
    // Whoever was in one of the others, too, may have a released grade there.
    db.run(
      `DELETE FROM grade_scores WHERE item_id = :id
         AND learner_id IN (SELECT learner_id FROM once_listed WHERE section_id = :section)
         AND learner_id NOT IN (SELECT learner_id FROM once_listed
           WHERE section_id IN (SELECT value FROM json_each(:others)))`,
      { id, section, others: idList(others.map(({ section_id }) => section_id)) },
    );
    db.run('UPDATE grade_items SET load_id = ?, item_scope = ? WHERE id = ?', [
      item.load_id === load.id ? heir.load_id : item.load_id,
      others.length > 1 ? 'shared' : 'subsection',
      id,
    ]);
  }
}
