/*
 * Lists the school's Quillet courses, makes a course for a subject, and enrolls learners by way of
 * a course or an examination. Both ways start from a roster, which checks the viewer's rights and
 * collects the learners this viewer may enroll. The roster then becomes either the choices for a
 * form or the list from which the chosen ones are enrolled, so ids outside it have no effect.
 */
import type { QuilletCourse, RosterOptions } from '../../src/class-record/exams/records.ts';
import { Reply } from '../core/api.ts';
import { forbidden, invalid, notFound } from '../core/errors.ts';
import { id, ids, optional, readFields, text } from '../core/fields.ts';
import { type Call, pathId } from '../core/request.ts';
import { idList } from '../directory/reach.ts';
import { isTaught } from '../scheduling/standing.ts';
import { outageOf } from './learningSystem.ts';
import { courseOf, isManagedLoad, requireManagedExam, takesExam } from './reach.ts';

/** In SQL: the viewer, a keeper of records or a teacher of one of its subjects, may enroll learners in the course `c`. */
const mayEnroll = `(:keeper OR EXISTS (SELECT 1 FROM subject_lms_links k JOIN teaching_loads l ON l.subject_id = k.subject_id
  JOIN sections s ON s.id = l.section_id
  WHERE CAST(k.course_id AS INTEGER) = c.id AND l.teacher_id = :teacher AND s.school_year_id = :year
    AND ${isTaught}))`;

/**
 * Values for the named parameters `:keeper`, `:teacher` and `:year` in the SQL conditions. Without
 * the encode capability the teacher is null, and since a comparison with NULL is never true in
 * SQL, such a viewer matches no teaching load.
 */
const rightsOf = ({ viewer }: Call) => ({
  keeper: viewer.capabilities.has('tavrel.master_data.write'),
  teacher: viewer.capabilities.has('tavrel.encode') ? viewer.account.teacher_id : null,
  year: viewer.school_year_id,
});

/**
 * Courses in which the viewer may not enroll anyone are listed as well, with `can_enroll` false.
 * SQLite answers the condition with 0 or 1, hence the conversion of each row.
 */
export function listCourses(call: Call): QuilletCourse[] {
  return call.db
    .all<QuilletCourse>(
      `SELECT c.id, c.fullname, c.shortname, ${mayEnroll} AS can_enroll FROM lms_courses c
       WHERE c.school_id = :school ORDER BY c.fullname`,
      { school: call.viewer.school_id, ...rightsOf(call) },
    )
    .map((course) => ({ ...course, can_enroll: Boolean(course.can_enroll) }));
}

/** Makes a course for a subject. One that has a course already keeps it. */
export function createCourse({ db, body, viewer }: Call): { id: number } {
  const { subject_id, grade_level } = readFields(body, { subject_id: id, grade_level: optional(text(40)) });
  // A subject that is inactive or belongs to another school is treated like one that doesn't
  // exist.
  const subject = db.get<{ name: string; code: string }>(
    'SELECT name, code FROM subjects WHERE id = ? AND school_id = ? AND is_active = 1',
    [subject_id, viewer.school_id],
  );
  if (!subject) throw invalid({ subject_id: ['Choose a subject of this school.'] });
  const existing = courseOf(db, subject_id);
  if (existing) return { id: existing };
  // Subject "Science" with grade level "7" gives "Science · Grade 7"; without a grade level it
  // stays "Science".
  const fullname = grade_level ? `${subject.name} · Grade ${grade_level}` : subject.name;
  const course = db.run('INSERT INTO lms_courses (school_id, fullname, shortname) VALUES (?, ?, ?)', [
    viewer.school_id,
    fullname,
    subject.code,
  ]);
  // The id is stored as text, which is why the roster queries cast `course_id` back to a number.
  // `courseOf` also gives null for a link without a usable course id, so a row for this subject
  // may already stand here.
  db.run("INSERT OR REPLACE INTO subject_lms_links VALUES (?, 'quillet', ?)", [
    subject_id,
    String(course.id),
  ]);
  return { id: course.id };
}

/**
 * `course` is null when the subject of an examination has no course yet; the learners can still be
 * shown then.
 */
type Roster = { course: number | null; learners: Candidate[] };
type Candidate = RosterOptions['learners'][number] & { section_name: string; has_account: number };

/**
 * DISTINCT matters because several loads of one section can lead to the same learner. With a null
 * `:course` the last condition matches nothing, so everyone counts as not enrolled.
 */
const candidate = `SELECT DISTINCT n.id, n.lastname, n.firstname, n.middlename, n.suffix, n.lrn, s.id AS section_id, s.section_name,
    EXISTS (SELECT 1 FROM users u WHERE u.student_id = n.id AND u.is_active = 1 AND u.access_state = 'active')
      AS has_account,
    EXISTS (SELECT 1 FROM lms_enrollments r WHERE r.course_id = :course AND r.learner_id = n.id) AS quillet_enrolled`;
const inOrder = 'ORDER BY s.section_name, n.sort_name';

/**
 * Needs two checks: `mayEnroll` decides on the course as a whole, then `isManagedLoad` narrows the
 * learners to the classes this viewer manages. A teacher of one section thus doesn't get the
 * learners of a colleague's section, though both share the course.
 */
function rosterOfCourse(call: Call): Roster {
  const course = pathId(call);
  const known = call.db.get<{ allowed: number }>(
    `SELECT ${mayEnroll} AS allowed FROM lms_courses c WHERE c.id = :course AND c.school_id = :school`,
    { course, school: call.viewer.school_id, ...rightsOf(call) },
  );
  if (!known) throw notFound('This course was not found.');
  if (!known.allowed) throw forbidden('Only its teachers enroll learners in this course.');
  const learners = call.db.all<Candidate>(
    `${candidate} FROM subject_lms_links k JOIN teaching_loads l ON l.subject_id = k.subject_id
     JOIN sections s ON s.id = l.section_id AND s.is_active = 1 AND s.school_year_id = :year
     JOIN stays_now p ON p.section_id = s.id JOIN learners n ON n.id = p.learner_id
     WHERE CAST(k.course_id AS INTEGER) = :course AND ${isTaught} AND ${isManagedLoad(call.viewer)} ${inOrder}`,
    { course, ...rightsOf(call) },
  );
  return { course, learners };
}

/**
 * Here the right to manage is settled by `requireManagedExam`, which throws before any learner is
 * read. No `:year` is passed, since `takesExam` compares the section's school year with that of
 * the examination.
 */
function rosterOfExam(call: Call): Roster {
  const exam = requireManagedExam(call);
  const course = courseOf(call.db, exam.subject_id);
  const { keeper, teacher } = rightsOf(call);
  const learners = call.db.all<Candidate>(
    `${candidate} FROM exams e JOIN teaching_loads l JOIN sections s ON ${takesExam}
     JOIN stays_now p ON p.section_id = s.id JOIN learners n ON n.id = p.learner_id
     WHERE e.id = :exam AND ${isManagedLoad(call.viewer)} ${inOrder}`,
    { course, exam: exam.id, keeper, teacher },
  );
  return { course, learners };
}

function optionsOf({ learners }: Roster): Omit<RosterOptions, 'course_id' | 'exam_id'> {
  // Keyed by id, so a section with thirty learners appears once, in the order in which the roster
  // first names it.
  const sections = new Map(learners.map(({ section_id, section_name }) => [section_id, section_name]));
  // `eligible` counts the whole roster, also those without a login. With three learners, one
  // lacking a login and another already enrolled, it is 3, with one entry in `missing_accounts`
  // and `already_enrolled` at 1.
  return {
    sections: [...sections].map(([id, section_name]) => ({ id, section_name })),
    learners: learners.map(({ has_account: _, section_name: __, ...learner }) => ({
      ...learner,
      quillet_enrolled: Boolean(learner.quillet_enrolled),
    })),
    missing_accounts: learners
      .filter(({ has_account }) => !has_account)
      .map(({ lastname, firstname, middlename, suffix }) => ({ lastname, firstname, middlename, suffix })),
    already_enrolled: learners.filter(({ quillet_enrolled }) => quillet_enrolled).length,
    eligible: learners.length,
  };
}

export const courseRoster = (call: Call): RosterOptions => ({
  course_id: pathId(call),
  ...optionsOf(rosterOfCourse(call)),
});
export const examRoster = (call: Call): RosterOptions => ({
  exam_id: pathId(call),
  ...optionsOf(rosterOfExam(call)),
});
export const enrollInCourse = (call: Call) => enroll(call, rosterOfCourse(call));
export const enrollInExam = (call: Call) => enroll(call, rosterOfExam(call));

/** Enrolls the chosen learners and sections; whoever can't sign in yet is left out and counted. */
function enroll({ db, body }: Call, { course, learners }: Roster): Reply {
  const { section_ids, student_ids } = readFields(body, { section_ids: ids, student_ids: ids });
  // Only a roster from an examination can come without a course, so the message is tied to
  // `exam_id`.
  if (!course) throw invalid({ exam_id: ['Link the subject with a Quillet course first.'] });
  // Either list is enough: a learner picked both by name and through the section passes the filter
  // once.
  const chosen = learners.filter(
    ({ id, section_id }) => student_ids.includes(id) || section_ids.includes(section_id),
  );
  if (!chosen.length) throw invalid({ student_ids: ['Choose learners who have this subject.'] });
  // Asked after the input checks, so a wrong choice is reported even during an outage, and before
  // the insert, so nothing is enrolled when the system is down.
  const outage = outageOf(db, 'enrollment');
  if (outage) return outage;
  const ready = chosen.filter(({ has_account }) => has_account);
  // Learners who are enrolled already are ignored here, so a repeated request does no harm, but
  // they still count as `enrolled` in the reply.
  db.run('INSERT OR IGNORE INTO lms_enrollments SELECT ?, value FROM json_each(?)', [
    course,
    idList(ready.map(({ id }) => id)),
  ]);
  const failed = chosen.length - ready.length;
  // A count of 0 makes its entry 0, which the filter below drops. Five chosen with one lacking a
  // login give both sentences, for "4 learners" and "1 learner".
  const sentences = [
    ready.length && `Quillet confirms ${learnerCount(ready.length)} in this course.`,
    failed && `${learnerCount(failed)} without an active Nimbra login could not be enrolled.`,
  ];
  return new Reply({
    message: sentences.filter(Boolean).join(' '),
    data: { enrolled: ready.length, failed },
  });
}

const learnerCount = (count: number) => (count === 1 ? '1 learner' : `${count} learners`);
