import type { Database } from '../core/database.ts';
import { groupedBy } from '../core/lists.ts';
import { isCalledOff } from '../scheduling/standing.ts';
import { idList } from './reach.ts';
import { isHere } from './staysViews.ts';

/** A learner's time in a section. Both days count; there is no last one while the learner is there. */
export type Stay = {
  id: number;
  learner_id: number;
  section_id: number;
  section_name: string;
  start: string;
  end: string | null;
  exit_type: string | null;
};

/** A year at one school. */
export type SchoolYear = { school_id: number; school_year_id: number };

/**
 * In SQL: how a learner left a stay `e`. Some advisers enter a change of class as a transfer: who is in another class of the
 * school within a week, or after holidays, and didn't transfer in, has moved there.
 */
export const wayOut = `iif(e.exit_type = 'transferred_out' AND EXISTS (
  SELECT 1 FROM enrollments n JOIN sections ns ON ns.id = n.section_id JOIN sections es ON es.id = e.section_id
  WHERE n.learner_id = e.learner_id AND n.school_year_id = e.school_year_id
    AND n.enrolled_on BETWEEN e.exit_date AND date(e.exit_date, iif(n.follows_on, '+1 month', '+7 days'))
    AND ns.id <> es.id AND ns.school_id = es.school_id
    -- Grade 7 says "Moved in" of either.
    AND COALESCE(nullif(n.entry_type, 'moved_in'), n.enrollment_status) <> 'transferred_in'), 'moved_section', e.exit_type)`;

const columnsFrom = (start: string, exit = wayOut) =>
  `e.id, e.learner_id, e.section_id, s.section_name, ${start} AS start, e.exit_date AS end, ${exit} AS exit_type`;
const stayColumns = columnsFrom('e.enrolled_on', 'e.exit_type');

/** In SQL, of a place `e`: whether the learner is enrolled or, after an exit, how they left. */
export const standing = "iif(e.has_left, COALESCE(e.exit_type, 'left'), e.enrollment_status)";

/** In SQL, of a stay `e`: the end of the attendance window. A change of class is no way out of the school. */
export const movementColumns = `e.exit_date AS attendance_end_date, nullif(e.exit_type, 'moved_section') AS exit_type,
  e.exit_reason_code, e.exit_reason_note`;

/** In SQL, of a stay `e`: the first term in which its section has classes. Some are opened within the year. */
export const firstTerm = `COALESCE((SELECT MIN(c.term) FROM schedule_entries c
  WHERE c.section_id = e.section_id AND NOT ${isCalledOff}), 1)`;

const gradedFrom = `max(e.enrolled_on, COALESCE((SELECT t.start_date FROM terms t
  WHERE t.school_year_id = e.school_year_id AND t.term > 1 AND t.term = ${firstTerm}), ''))`;

/**
 * Where learners have been in a school's year, or are to come, in this order. No day belongs to two sections. For grades,
 * plans don't count, and no stay begins before the first term of its section: who moves there earlier is still graded in
 * the former one.
 */
export function staysOf(
  db: Database,
  { school_id, school_year_id }: SchoolYear,
  learnerIds: number[],
  { forGrades = false } = {},
): Map<number, Stay[]> {
  const stays = db.all<Stay>(
    `SELECT ${columnsFrom(forGrades ? gradedFrom : 'e.enrolled_on')} FROM json_each(:learners) l
     CROSS JOIN enrollments e ON e.learner_id = l.value AND e.school_year_id = :year
     CROSS JOIN sections s ON s.id = e.section_id AND s.school_id = :school
     ${forGrades ? 'WHERE e.enrolled_on <= (SELECT today())' : ''}
     ORDER BY e.enrolled_on`,
    { learners: idList(learnerIds), year: school_year_id, school: school_id },
  );
  return groupedBy(stays, ({ learner_id }) => learner_id);
}

/** All stays of a learner's year, whichever school they were at. */
export function staysOfLearner(db: Database, learner: number, schoolYear: number): Stay[] {
  return db.all<Stay>(
    `SELECT ${stayColumns} FROM enrollments e JOIN sections s ON s.id = e.section_id
     WHERE e.learner_id = ? AND e.school_year_id = ? ORDER BY e.enrolled_on`,
    [learner, schoolYear],
  );
}

/** Where a learner belongs in a school year: in the class of today, else in the next one, else in the last. */
export function placeOf(
  db: Database,
  learner: number | null,
  schoolYear: number,
): (Stay & { has_left: boolean }) | undefined {
  const found = db.get<Stay & { has_left: number }>(
    `SELECT ${stayColumns}, e.has_left FROM class_places e JOIN sections s ON s.id = e.section_id
     WHERE e.learner_id = ? AND e.school_year_id = ?`,
    [learner, schoolYear],
  );
  return found && { ...found, has_left: Boolean(found.has_left) };
}

/** In SQL: on a day, which the value or column `day` names, the learner of the stay is on its class list. */
export const isListedOn = (day: string, stay = 'e') =>
  `(${stay}.enrolled_on <= ${day} AND ${isHere(stay, day)})`;

/**
 * In SQL: of the stays of a learner's year, the one to which a day belongs. What lies between two of them, or after all,
 * belongs to the one before it; what comes before all, to the first.
 */
export const isPlaceOn = (day: string, stay = 'e') => `NOT EXISTS (SELECT 1 FROM enrollments other
  WHERE other.learner_id = ${stay}.learner_id AND other.school_year_id = ${stay}.school_year_id
    AND iif(${stay}.enrolled_on <= ${day}, other.enrolled_on > ${stay}.enrolled_on AND other.enrolled_on <= ${day},
      other.enrolled_on < ${stay}.enrolled_on))`;

/** The sections of a learner's stays, each once, in the order in which the learner was there last. */
export function sectionsIn(stays: Stay[]): number[] {
  const ids = stays.map(({ section_id }) => section_id);
  return ids.filter((id, at) => ids.lastIndexOf(id) === at);
}

/** The stay in which a learner's term ended. Who had left before it began has none. */
export function stayAtEnd(
  stays: Stay[],
  { start_date, end_date }: { start_date: string; end_date: string },
): Stay | undefined {
  const last = stays.findLast(({ start }) => start <= end_date);
  return last && (last.end ?? end_date) >= start_date ? last : undefined;
}
