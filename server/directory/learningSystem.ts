/*
 * Reads and replaces the link between a subject and its online course, together with the teachers
 * who examine in it. Both routes first check that the subject belongs to the viewer's school.
 * Saving stores each teacher's position in the request as their place, and reading sorts by it, so
 * the chosen order survives. The subject's own record gets the same data through a lookup that is
 * loaded once per school.
 */
import type { LmsEligibility, LmsLink } from '../../src/directory/api.ts';
import type { Subject } from '../../src/directory/records.ts';
import type { Routes } from '../core/api.ts';
import { recordKeepers } from '../core/callers.ts';
import type { Database } from '../core/database.ts';
import { invalid, notFound } from '../core/errors.ts';
import { flag, ids, oneOf, optional, readFields, text } from '../core/fields.ts';
import { type Call, pathId } from '../core/request.ts';
import { isTaught } from '../scheduling/standing.ts';

/** The courses in which subjects hold their online examinations, and who gives them. */
export const learningSystemRoutes: Routes = {
  'GET /tavrel/subjects/:id/lms-eligibility': recordKeepers(eligibleTeachers),
  'PUT /tavrel/subjects/:id/lms-integration': recordKeepers(saveLink),
};

/**
 * A subject of another school gets the same answer as an id that doesn't exist.
 */
function subjectOf(call: Call): number {
  const subject = pathId(call);
  if (
    !call.db.get('SELECT 1 FROM subjects WHERE id = ? AND school_id = ?', [subject, call.viewer.school_id])
  ) {
    throw notFound('This subject was not found.');
  }
  return subject;
}

function eligibleTeachers(call: Call): LmsEligibility {
  const subject = subjectOf(call);
  const { db, viewer } = call;
  // A teacher with several loads in one section would otherwise have that section listed more than
  // once.
  const sections = db.all<{ teacher_id: number; name: string }>(
    `SELECT DISTINCT l.teacher_id, s.section_name AS name FROM teaching_loads l
     JOIN sections s ON s.id = l.section_id WHERE s.school_id = ? AND s.school_year_id = ? AND ${isTaught}
     ORDER BY s.section_name`,
    [viewer.school_id, viewer.school_year_id],
  );
  // Who has left since can still be taken off.
  const teachers = db.all<{ id: number; name: string }>(
    `SELECT id, list_name AS name FROM teachers
     WHERE school_id = ? AND (is_active = 1 AND employment_status = 'active'
       OR id IN (SELECT teacher_id FROM subject_exam_teachers WHERE subject_id = ?)) ORDER BY sort_name`,
    [viewer.school_id, subject],
  );
  return {
    teachers: teachers.map((teacher) => ({
      ...teacher,
      sections: sections.filter((section) => section.teacher_id === teacher.id).map(({ name }) => ({ name })),
    })),
    teacher_ids: linkedTeachers(db, [subject]).map(({ id }) => id),
  };
}

/**
 * The ids travel as one JSON array, so the statement stays the same for one subject, many or none.
 * Rows of several subjects come mixed, sorted by place alone; filtering by subject keeps each
 * one's order.
 */
const linkedTeachers = (db: Database, subjects: number[]) =>
  db.all<{ subject_id: number; id: number; name: string }>(
    `SELECT l.subject_id, t.id, t.spoken_name AS name FROM subject_exam_teachers l
     JOIN teachers t ON t.id = l.teacher_id
     WHERE l.subject_id IN (SELECT value FROM json_each(?)) ORDER BY l.place`,
    [JSON.stringify(subjects)],
  );

/** What a subject's record tells of its link. */
export function learningSystemOf(db: Database, schoolId: number): (subject: number) => Partial<Subject> {
  // Both queries run here, once, and the returned function only searches their results. It doesn't
  // see links saved afterwards.
  const links = db.all<{ id: number; provider: 'quillet' | 'quorlan'; course_id: string | null }>(
    `SELECT b.id, l.provider, l.course_id FROM subject_lms_links l JOIN subjects b ON b.id = l.subject_id
     WHERE b.school_id = ?`,
    [schoolId],
  );
  const teachers = linkedTeachers(
    db,
    links.map(({ id }) => id),
  );
  const linked = new Map(links.map((link) => [link.id, link]));
  return (subject) => {
    const link = linked.get(subject);
    if (!link) return { lms_integration_enabled: false };
    const examiners = teachers.filter(({ subject_id }) => subject_id === subject);
    return {
      lms_integration_enabled: true,
      lms_provider: link.provider,
      lms_course_id: link.course_id,
      lms_teacher_ids: examiners.map(({ id }) => id),
      lms_teachers: examiners.map(({ name }) => ({ name })),
    };
  };
}

function saveLink(call: Call): null {
  const subject = subjectOf(call);
  const { db, viewer } = call;
  const { enabled } = readFields(call.body, { enabled: flag });
  // The old rows go in either case: switching off needs nothing more, and switching on writes the
  // whole link anew, so teachers left out of the request are dropped.
  db.run('DELETE FROM subject_exam_teachers WHERE subject_id = ?', [subject]);
  db.run('DELETE FROM subject_lms_links WHERE subject_id = ?', [subject]);
  if (!enabled) return null;

  // Read only now, so that a request to switch off may consist of `enabled` alone.
  const link = readFields(call.body, {
    provider: oneOf('quillet', 'quorlan'),
    course_id: optional(text(40)),
    teacher_ids: ids,
  }) as Pick<LmsLink, 'course_id' | 'teacher_ids'> & { provider: string };
  const course = db.get('SELECT 1 FROM lms_courses WHERE id = ? AND school_id = ?', [
    link.course_id,
    viewer.school_id,
  ]);
  // With quillet a course of this school is required; a null id matches no row and is refused.
  // With quorlan the course may be left out, but one that is named must exist.
  if (link.provider === 'quillet' ? !course : link.course_id !== null && !course) {
    throw invalid({ course_id: ['Choose a course of the connected learning system.'] });
  }
  db.run('INSERT INTO subject_lms_links VALUES (?, ?, ?)', [subject, link.provider, link.course_id]);
  // A repeated teacher keeps the first position: [4, 2, 4] stores 4 at place 0 and 2 at place 1.
  for (const [place, teacher] of [...new Set(link.teacher_ids)].entries()) {
    const ofSchool = 'SELECT 1 FROM teachers WHERE id = ? AND school_id = ?';
    if (!db.get(ofSchool, [teacher, viewer.school_id])) {
      throw invalid({ teacher_ids: ['Choose teachers of this school.'] });
    }
    db.run('INSERT INTO subject_exam_teachers VALUES (?, ?, ?)', [subject, place, teacher]);
  }
  return null;
}
