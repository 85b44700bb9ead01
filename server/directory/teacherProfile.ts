/*
 * Builds the detailed answer for one teacher: the stored record, the active sections of the
 * viewer's school and school year, and the subject areas with one source each. The record is read
 * first, from what teachersFor gives for this call, and the other two parts are then looked up
 * under the same id.
 */
import type { TeacherProfile } from '../../src/directory/records.ts';
import { readRecord } from '../core/records.ts';
import { type Call, pathId } from '../core/request.ts';
import { isStanding } from '../scheduling/standing.ts';
import { teachersFor } from './records.ts';
import { subjectAreasOf } from './subjectAreas.ts';

/** A teacher with the year's sections and subject areas. */
export function teacherProfile(call: Call): TeacherProfile {
  const { db, viewer } = call;
  const id = pathId(call);
  const record = readRecord(call, teachersFor(call), id) as TeacherProfile;
  // A section comes in through its adviser or through a standing schedule entry; the IN subquery
  // keeps it to one row however many entries match. IS yields 0 instead of null where no adviser
  // is set, and DESC puts the advisory class first.
  const sections = db
    .all<Omit<TeacherProfile['sections'][number], 'is_advisory'> & { is_advisory: number }>(
      `SELECT s.id, g.level AS grade_level, s.section_name AS name, s.adviser_id IS :id AS is_advisory
       FROM sections s JOIN grade_levels g ON g.id = s.grade_level_id
       WHERE s.is_active = 1 AND s.school_id = :school_id AND s.school_year_id = :school_year_id
         AND (s.adviser_id = :id OR s.id IN (
           SELECT section_id FROM schedule_entries WHERE teacher_id = :id AND ${isStanding}))
       ORDER BY is_advisory DESC, g.level, s.section_name`,
      { id, school_id: viewer.school_id, school_year_id: viewer.school_year_id },
    )
    .map((section) => ({ ...section, is_advisory: section.is_advisory === 1 }));
  const subject_areas = subjectAreasOf(call, id).map(({ key, name, sources }) => ({
    key,
    name,
    // What the school's leadership has assigned outweighs what follows from the timetable.
    source: sources.at(-1) ?? '',
  }));
  return { ...record, sections, subject_areas };
}
