import { isNewer } from '../core/clock.ts';
import type { Database } from '../core/database.ts';
import type { Call } from '../core/request.ts';
import { idList } from '../directory/reach.ts';
import type { GradeItem } from './items.ts';
import type { OpenLoad, SchoolYear } from './reach.ts';
import { termClassOf } from './termClasses.ts';

type Item = Pick<GradeItem, 'id' | 'period'>;

type Places = { own: OpenLoad['classes']; others: number[] };

/**
 * Where an assessment stands: in which of the records that its teacher has, and in the sections of colleagues. With a change
 * that may have waited, the other records in which it was changed since then count among the latter.
 */
export function placesOf(
  db: Database,
  { id }: Pick<Item, 'id'>,
  load: Pick<OpenLoad, 'id' | 'classes'>,
  change?: Pick<Call, 'recordedAt' | 'now'>,
): Places {
  const rows = db.all<{ load_id: number; section_id: number; recorded_at: string }>(
    'SELECT i.load_id, r.section_id, i.recorded_at FROM grade_items i JOIN class_records r ON r.id = i.load_id WHERE i.id = ?',
    [id],
  );
  const theirs = rows.filter(
    (row) => !change || row.load_id === load.id || !isNewer(row.recorded_at, change.recordedAt, change.now),
  );
  const own = load.classes.filter(({ load_id }) => theirs.some((row) => row.load_id === load_id));
  const others = rows.filter(({ load_id }) => own.every((one) => one.load_id !== load_id));
  return { own, others: others.map(({ section_id }) => section_id) };
}

/**
 * The learners whose scores of an assessment belong to the teacher's own sections. A score goes with the class that grades
 * the learner, or with the last one that has the assessment.
 */
export function scoredIn(
  db: Database,
  year: SchoolYear,
  { id, period }: Item,
  { own, others }: Places,
): number[] {
  const scored = db
    .all<{ id: number }>('SELECT learner_id AS id FROM grade_scores WHERE item_id = ?', [id])
    .map((row) => row.id);
  if (others.length === 0) return scored;
  const sections = own.map(({ section_id }) => section_id);
  const all = [...sections, ...others];
  const stays = db.all<{ id: number; section: number }>(
    `SELECT learner_id AS id, section_id AS section FROM enrollments WHERE enrolled_on <= (SELECT today())
       AND learner_id IN (SELECT value FROM json_each(?)) AND section_id IN (SELECT value FROM json_each(?))
     ORDER BY enrolled_on`,
    [idList(scored), idList(all)],
  );
  const lastIn = new Map(stays.map((stay) => [stay.id, stay.section]));
  const gradedIn = termClassOf(db, year, scored, period);
  return scored.filter((learner) => {
    const section = gradedIn.get(learner) ?? 0;
    return sections.includes(all.includes(section) ? section : (lastIn.get(learner) ?? 0));
  });
}

/** Takes an assessment out of the teacher's own records, with the scores that belong there. */
export function removeItem(db: Database, year: SchoolYear, item: Item, places: Places): void {
  db.run('DELETE FROM grade_scores WHERE item_id = ? AND learner_id IN (SELECT value FROM json_each(?))', [
    item.id,
    idList(scoredIn(db, year, item, places)),
  ]);
  db.run('DELETE FROM grade_items WHERE id = ? AND load_id IN (SELECT value FROM json_each(?))', [
    item.id,
    idList(places.own.map(({ load_id }) => load_id)),
  ]);
}
