import type { Database } from '../core/database.ts';

/**
 * Who teaches which subject to which section in one term. A load has the same id in all its terms, so that one
 * class record spans the year.
 */
export type TeachingLoad = {
  id: number;
  /** The term, 1 to 3. */
  period: number;
  section_id: number;
  section_name: string;
  base_name: string;
  adviser_id: number | null;
  grade_level: number;
  grade_name: string;
  subject_id: number;
  subject_name: string;
  subject_code: string;
  subject_category: string;
  subject_type: string;
  curriculum: string;
  teacher_id: number;
  /** The teacher's name. */
  teacher: string;
  /** The year's label. */
  school_year: string;
};

/**
 * The loads of a school and year, one for each term in which the class program has the subject. A term with
 * assessments stays when the program changes, or its grades would be lost to the learners and to the final grade.
 */
export function teachingLoads(
  db: Database,
  { school_id, school_year_id }: { school_id: number; school_year_id: number },
): TeachingLoad[] {
  return db.all<TeachingLoad>(
    `SELECT l.id, e.term AS period, l.section_id, s.section_name, s.base_name, s.adviser_id,
       g.level AS grade_level, g.name AS grade_name, l.subject_id, b.name AS subject_name, b.code AS subject_code,
       b.category AS subject_category, b.subject_type, b.curriculum, l.teacher_id,
       t.firstname || ' ' || t.lastname AS teacher, y.label AS school_year
     FROM teaching_loads l
     JOIN (
       SELECT t.id AS load_id, e.term FROM schedule_entries e JOIN teaching_loads t
         ON t.section_id = e.section_id AND t.subject_id = e.subject_id AND t.teacher_id = e.teacher_id
       WHERE e.archived_on IS NULL
       UNION SELECT load_id, period FROM grade_items
     ) e ON e.load_id = l.id
     JOIN sections s ON s.id = l.section_id
     JOIN school_years y ON y.id = s.school_year_id
     JOIN grade_levels g ON g.id = s.grade_level_id
     JOIN subjects b ON b.id = l.subject_id
     JOIN teachers t ON t.id = l.teacher_id
     WHERE s.is_active = 1 AND s.school_id = ? AND s.school_year_id = ?
     ORDER BY g.level, s.section_name, b.name, e.term`,
    [school_id, school_year_id],
  );
}

type Meeting = { id: number; day: string; time_start: string; time_end: string; subject_name: string };

/** The weekly periods of a load in its term. */
export function meetingsOf(
  db: Database,
  load: Pick<TeachingLoad, 'section_id' | 'subject_id' | 'teacher_id' | 'period'>,
): Meeting[] {
  return db.all<Meeting>(
    `SELECT e.id, e.day, e.time_start, e.time_end, b.name AS subject_name
     FROM schedule_entries e JOIN subjects b ON b.id = e.subject_id
     WHERE e.archived_on IS NULL AND e.section_id = ? AND e.subject_id = ? AND e.teacher_id = ? AND e.term = ?
     ORDER BY e.id`,
    [load.section_id, load.subject_id, load.teacher_id, load.period],
  );
}
