import type { Database } from '../core/database.ts';
import { groupedBy } from '../core/lists.ts';
import { gradedTerms } from './gradedTerms.ts';
import { idList } from './reach.ts';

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

const columnsFrom = (start: string) =>
  `e.id, e.learner_id, e.section_id, s.section_name, ${start} AS start, e.exit_date AS end, e.exit_type`;
const stayColumns = columnsFrom('e.enrolled_on');

/** In SQL, of a place `e`: whether the learner is enrolled or, after an exit, how they left. */
export const standing = "iif(e.has_left, COALESCE(e.exit_type, 'left'), e.enrollment_status)";

/** In SQL, of a stay `e`: the end of the attendance window. A change of class is no way out of the school. */
export const movementColumns = `e.exit_date AS attendance_end_date, nullif(e.exit_type, 'moved_section') AS exit_type,
  e.exit_reason_code, e.exit_reason_note`;

/** In SQL, of a stay `e`: the first term in which its section has classes. Some are opened within the year. */
export const firstTerm = `COALESCE((SELECT MIN(c.term) FROM schedule_entries c WHERE c.section_id = e.section_id), 1)`;

const startOfFirstTerm = `(SELECT t.start_date FROM terms t
  WHERE t.school_year_id = e.school_year_id AND t.term > 1 AND t.term = ${firstTerm})`;

/** Whether the section of a stay `e` alone has released grades of the learner's term `t`; null if none has. */
const isReleasedHereAlone = `(SELECT MIN(l.section_id = e.section_id) FROM enrollments o
  JOIN teaching_loads l ON l.section_id = o.section_id
  LEFT JOIN finalized_terms f ON f.load_id = l.id AND f.period = t.term
  LEFT JOIN withdrawn_grades w ON w.load_id = l.id AND w.period = t.term
  WHERE o.learner_id = e.learner_id AND o.school_year_id = e.school_year_id
    AND COALESCE(f.grades, w.grades) ->> ('$.' || e.learner_id) IS NOT NULL)`;

/** The day after a term whose last class day the stay has missed. */
const dayAfterTerm = `(SELECT date(t.end_date, '+1 day') FROM terms t
  JOIN json_each(:gradedTerms) g ON g.value ->> 'term' = t.term AND e.enrolled_on > g.value ->> 'end_date'
  WHERE t.school_year_id = e.school_year_id AND e.enrolled_on <= t.end_date AND ${isReleasedHereAlone} IS NOT 1)`;

const gradedFrom = `max(e.enrolled_on, COALESCE(${startOfFirstTerm}, ''), COALESCE(${dayAfterTerm}, ''))`;

/**
 * Where learners have been in a school's year, or are to come, in this order. No day belongs to two sections. For grades,
 * plans don't count, and no stay begins before the first term of its section, or after the last class day of a term that
 * hasn't ended: who moves there earlier is still graded in the former one. Where the calendar has closed that day since, a
 * grade that was released stays.
 */
export function staysOf(
  db: Database,
  year: SchoolYear,
  learnerIds: number[],
  { forGrades = false } = {},
): Map<number, Stay[]> {
  const of = { learners: idList(learnerIds), year: year.school_year_id, school: year.school_id };
  const stays = db.all<Stay>(
    `SELECT ${forGrades ? columnsFrom(gradedFrom) : stayColumns} FROM json_each(:learners) l
     CROSS JOIN enrollments e ON e.learner_id = l.value AND e.school_year_id = :year
     CROSS JOIN sections s ON s.id = e.section_id AND s.school_id = :school
     ${forGrades ? 'WHERE e.enrolled_on <= (SELECT today())' : ''}
     ORDER BY e.enrolled_on`,
    forGrades ? { ...of, gradedTerms: JSON.stringify(gradedTerms(db, year)) } : of,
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

/** Where a learner belongs in a school year: in the class of today, else in the last one. */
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
