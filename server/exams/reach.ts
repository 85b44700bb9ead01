import type { Database } from '../core/database.ts';
import { forbidden, notFound } from '../core/errors.ts';
import { id, optional, readFields, wholeNumber } from '../core/fields.ts';
import { type Call, pathId, type Viewer } from '../core/request.ts';
import { idList, isLimited, isOfOffice, learnerIdsOfFamily, listedName } from '../directory/reach.ts';
import { isTaught } from '../scheduling/standing.ts';

export type ExamRow = {
  id: number;
  term: number;
  title: string;
  max_grade: number;
  is_sequential: number;
  available_until: string | null;
  requires_school_location: number;
  location_radius_meters: number | null;
  subject_id: number;
  subject_name: string;
  subject_code: string;
  section_name: string | null;
  question_count: number;
  can_manage: number;
  in_progress: number;
};

const columns = `e.id, e.term, e.title, e.max_grade, e.is_sequential, e.available_until, e.requires_school_location,
  e.location_radius_meters, e.subject_id, b.name AS subject_name, b.code AS subject_code,
  (SELECT COUNT(*) FROM exam_questions q WHERE q.exam_id = e.id) AS question_count`;

/** In SQL: the load `l` brings the exam `e` to its section `s`, or has brought it there before that was closed. */
export const hasExam = `l.subject_id = e.subject_id AND s.id = l.section_id AND ${isTaught}
  AND s.school_year_id = e.school_year_id AND (e.section_id IS NULL OR e.section_id = s.id)`;

/** In SQL: the same where the exam can still be taken. */
export const takesExam = `${hasExam} AND s.is_active = 1`;

/** In SQL: the section `s` was closed, and who took the exam `e` is in a class whose record the teacher keeps. */
const bringsScores = `(s.is_active = 0 AND EXISTS (
  SELECT 1 FROM exam_results r JOIN stays_now p ON p.learner_id = r.learner_id AND p.school_year_id = e.school_year_id
  JOIN teaching_loads l ON l.section_id = p.section_id AND l.subject_id = e.subject_id AND l.teacher_id = :teacher
  WHERE r.exam_id = e.id AND ${isTaught}))`;

const filters = {
  term: optional(wholeNumber(1, 3)),
  grade_level: optional(wholeNumber(7, 12)),
  section_id: optional(id),
  subject_id: optional(id),
};

/**
 * For learners and parents what is open now; an attempt that was begun in time may go on later. For staff the
 * examinations of their classes, for the office all.
 */
export function examsInReach(call: Call, only?: number): ExamRow[] {
  const { viewer, query } = call;
  const asked = { ...readFields(query, filters), only: only ?? null };
  return viewer.viewerMode === 'staff' ? examsOfStaff(call, asked) : examsOfFamily(call, asked);
}

type Asked = Record<keyof typeof filters | 'only', number | null>;

const isAsked = `(:term IS NULL OR e.term = :term) AND (:subject_id IS NULL OR e.subject_id = :subject_id)
  AND (:only IS NULL OR e.id = :only)`;

function examsOfFamily({ db, viewer, now }: Call, { term, subject_id, only }: Asked): ExamRow[] {
  return db.all<ExamRow>(
    `SELECT ${columns}, group_concat(DISTINCT s.section_name) AS section_name, 0 AS can_manage,
       MAX(a.id IS NOT NULL) AS in_progress
     FROM stays_now p JOIN sections s ON s.id = p.section_id JOIN teaching_loads l ON l.section_id = s.id
     JOIN exams e ON ${takesExam} JOIN subjects b ON b.id = e.subject_id
     LEFT JOIN exam_attempts a ON a.exam_id = e.id AND a.learner_id = p.learner_id
     WHERE p.learner_id IN (SELECT value FROM json_each(:learners)) AND s.school_year_id = :year AND ${isAsked}
       AND EXISTS (SELECT 1 FROM exam_questions q WHERE q.exam_id = e.id) AND a.finished_at IS NULL
       AND (a.id IS NOT NULL OR (e.available_from <= :now AND COALESCE(e.available_until, '9') > :now))
     GROUP BY e.id ORDER BY e.available_until, b.name, e.id`,
    {
      learners: idList(learnerIdsOfFamily(db, viewer)),
      year: viewer.school_year_id,
      now: now.toISOString(),
      term,
      subject_id,
      only,
    },
  );
}

function examsOfStaff({ db, viewer, now }: Call, asked: Asked): ExamRow[] {
  const load = `SELECT 1 FROM teaching_loads l JOIN sections s ON ${hasExam}
    JOIN grade_levels g ON g.id = s.grade_level_id WHERE`;
  const exams = db.all<ExamRow & { is_active: number | null }>(
    `SELECT ${columns}, o.section_name, o.is_active, 0 AS in_progress,
       EXISTS (${load} s.is_active = 1 AND ${isManagedLoad(viewer)}) AS can_manage
     FROM exams e JOIN subjects b ON b.id = e.subject_id LEFT JOIN sections o ON o.id = e.section_id
     WHERE b.school_id = :school AND e.school_year_id = :year AND ${isAsked}
       AND EXISTS (${load} (:grade_level IS NULL OR g.level = :grade_level)
         AND (:section_id IS NULL OR s.id = :section_id)
         AND (${isManagedLoad(viewer)} OR ${isOwnClass(viewer)} OR ${bringsScores}))
     ORDER BY COALESCE(e.available_until, '') > :now DESC, e.term DESC, b.name, e.id`,
    {
      ...asked,
      ...ownClassOf(viewer),
      school: viewer.school_id,
      year: viewer.school_year_id,
      keeper: viewer.capabilities.has('tavrel.master_data.write'),
      now: now.toISOString(),
    },
  );
  return exams.map(({ is_active, section_name, ...exam }) => ({
    ...exam,
    section_name: section_name && listedName({ section_name, is_active: is_active ?? 1 }),
  }));
}

/**
 * In SQL: the viewer, a keeper of records or the teacher, says where the class of the load `l` in the section `s` takes
 * examinations, and enrolls its learners.
 */
export const isManagedLoad = (viewer: Viewer): string =>
  `((:keeper AND ${isLimited(viewer) ? isOfOffice(viewer) : 'TRUE'}) OR l.teacher_id = :teacher)`;

/** In SQL: the viewer may know how the class of the load `l` in the section `s` does. */
export const isOwnClass = (viewer: Viewer): string =>
  `(${viewer.flags.has('view_tavrel_record') ? isOfOffice(viewer) : 'FALSE'}
    OR l.teacher_id = :teacher OR s.adviser_id = :adviser)`;

export function ownClassOf(viewer: Viewer) {
  const { teacher_id } = viewer.account;
  return {
    teacher: viewer.capabilities.has('tavrel.encode') ? teacher_id : null,
    adviser: viewer.reach.has('advisory') ? teacher_id : null,
  };
}

/** Not found rather than forbidden: nobody learns from the answer which examinations exist. */
export function requireExam(call: Call, examId = pathId(call)): ExamRow {
  const [exam] = examsInReach({ ...call, query: {} }, examId);
  if (!exam) throw notFound('This examination is not open to you.');
  return exam;
}

export function requireManagedExam(call: Call): ExamRow {
  const exam = requireExam(call);
  if (!exam.can_manage) throw forbidden('This examination is managed by its own teachers.');
  return exam;
}

/** The course of the learning system behind a subject. */
export function courseOf(db: Database, subjectId: number): number | null {
  const link = db.get<{ course_id: string | null }>(
    'SELECT course_id FROM subject_lms_links WHERE subject_id = ?',
    [subjectId],
  );
  return Number(link?.course_id) || null;
}
