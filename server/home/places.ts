/*
 * Supplies the dashboard's lists of sections and rooms, each with figures from the timetable. Both
 * queries start from the places and left join the entries, so a section or room that nothing is
 * planned for still appears with a count of 0. SQLite gathers the names as JSON text, which is
 * parsed before the rows are returned.
 */
import type { ScopedRoom, ScopedSection } from '../../src/home/dashboard/records.ts';
import type { Database } from '../core/database.ts';
import { idList, type SectionRow } from '../directory/reach.ts';
import { isPresent } from '../scheduling/standing.ts';

/** The sections with how many subjects the class program has for each, and who teaches them. */
export function sectionsWithPrograms(db: Database, sections: SectionRow[]): ScopedSection[] {
  // The inner DISTINCT folds the many hours of one subject and teacher into one row before the
  // joins. The FILTER keeps a section without teachers from getting a list with a null in it.
  const rows = db.all<{ id: number; curriculum: string; subjects: number; teachers: string }>(
    `SELECT s.id, s.curriculum, COUNT(DISTINCT p.subject_id) AS subjects,
       json_group_array(DISTINCT t.spoken_name) FILTER (WHERE t.id IS NOT NULL) AS teachers
     FROM sections s
     LEFT JOIN (
       SELECT DISTINCT section_id, subject_id, teacher_id FROM schedule_entries e
       WHERE section_id IN (SELECT value FROM json_each(:sections)) AND ${isPresent}
     ) p ON p.section_id = s.id
     LEFT JOIN teachers t ON t.id = p.teacher_id
     WHERE s.id IN (SELECT value FROM json_each(:sections)) GROUP BY s.id`,
    { sections: idList(sections.map(({ id }) => id)) },
  );
  const programs = new Map(rows.map((row) => [row.id, row]));
  // The query has no order of its own, so the result follows the sections passed in. The defaults
  // stand in for a section that the query gave no row.
  return sections.map(({ id, section_name, grade_name }) => {
    const { curriculum, subjects = 0, teachers = '[]' } = programs.get(id) ?? {};
    return {
      name: section_name,
      grade: grade_name,
      curriculum,
      subjects,
      teachers: JSON.parse(teachers) as string[],
    };
  });
}

/** The rooms of the directory with the classes that meet there in a term. */
export function roomsInUse(db: Database, schoolId: number, yearId: number, term: number): ScopedRoom[] {
  // Entries name their room as text, so they are matched on room_name. An entry whose room isn't
  // an active one of this school is counted nowhere.
  const rows = db.all<{ name: string; code: string | null; schedule_entries: number; sections: string }>(
    `WITH used AS (
       SELECT e.room, COUNT(*) AS entries, json_group_array(DISTINCT s.section_name) AS sections
       FROM sections s JOIN schedule_entries e ON e.section_id = s.id AND e.term = :term
       WHERE s.school_id = :school AND s.school_year_id = :year AND s.is_active = 1 AND ${isPresent}
       GROUP BY e.room
     )
     SELECT r.room_name AS name, r.building AS code, COALESCE(u.entries, 0) AS schedule_entries,
       COALESCE(u.sections, '[]') AS sections
     FROM rooms r LEFT JOIN used u ON u.room = r.room_name
     WHERE r.school_id = :school AND r.is_active = 1 ORDER BY r.room_name`,
    { school: schoolId, year: yearId, term },
  );
  return rows.map((room) => ({ ...room, sections: JSON.parse(room.sections) as string[] }));
}
