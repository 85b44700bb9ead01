import type { Database } from '../core/database.ts';
import { groupedBy } from '../core/lists.ts';
import { idList } from './reach.ts';

/** A learner's time in a section. Both days count; there is no last one while the learner is there. */
export type Stay = {
  learner_id: number;
  section_id: number;
  section_name: string;
  start: string;
  end: string | null;
  exit_type: string | null;
};

/** A year at one school. */
export type SchoolYear = { school_id: number; school_year_id: number };

/** Where learners have been in a school's year, in this order. No day belongs to two sections. */
export function staysOf(
  db: Database,
  { school_id, school_year_id }: SchoolYear,
  learnerIds: number[],
): Map<number, Stay[]> {
  const stays = db.all<Stay>(
    `SELECT e.learner_id, e.section_id, s.section_name, e.enrolled_on AS start, e.exit_date AS end, e.exit_type
     FROM json_each(:learners) l
     CROSS JOIN enrollments e ON e.learner_id = l.value AND e.school_year_id = :year
     CROSS JOIN sections s ON s.id = e.section_id AND s.school_id = :school
     WHERE e.is_active = 1 OR (e.exit_type IS NOT NULL AND e.exit_date >= e.enrolled_on)
     ORDER BY e.enrolled_on, e.is_active`,
    { learners: idList(learnerIds), year: school_year_id, school: school_id },
  );
  return groupedBy(stays, ({ learner_id }) => learner_id);
}

/** The sections of a learner's stays, each once, in the order in which the learner was there last. */
export function sectionsIn(stays: Stay[]): number[] {
  const ids = stays.map(({ section_id }) => section_id);
  return ids.filter((id, at) => ids.lastIndexOf(id) === at);
}

/** Where a learner was on a day such as the last one of a term, or had been last. */
export function sectionAt(stays: Stay[], date: string): number | undefined {
  return stays.findLast(({ start }) => start <= date)?.section_id;
}
