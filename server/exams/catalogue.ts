/*
 * Lists the examinations in the viewer's reach and reports who has taken them. Both start from
 * examsInReach; the report then reads the learners of the viewer's own classes in one query and
 * groups the rows by examination and by section. The totals and the single learners are judged
 * from the same rows by the same helpers, percentOf and integrityFlag, so they agree with each
 * other.
 */
import type { ExamListEntry, ExamReportEntry } from '../../src/class-record/exams/records.ts';
import { isFailingGrade } from '../../src/class-record/gradeRules.ts';
import { boundaryOf } from '../attendance/boundary.ts';
import { id, optional, readFields } from '../core/fields.ts';
import { groupedBy } from '../core/lists.ts';
import type { Call } from '../core/request.ts';
import { idList, listedName } from '../directory/reach.ts';
import { isListedOn, isPlaceOn } from '../directory/stays.ts';
import { examsInReach, hasExam, isOwnClass, ownClassOf } from './reach.ts';

export function listExams(call: Call): ExamListEntry[] {
  const { db, viewer } = call;
  // One boundary serves the whole list. An examination's own radius goes before the school's, and
  // without a boundary the names and radii fall back to null and enabled to false.
  const boundary = boundaryOf(db, viewer.school_id);
  return examsInReach(call).map(({ is_sequential, question_count, ...exam }) => ({
    ...exam,
    provider: 'quillet',
    question_count: question_count || null,
    requires_school_location: Boolean(exam.requires_school_location),
    location_radius_meters: exam.location_radius_meters ?? boundary?.radius_meters ?? null,
    // One that is over without questions here has nothing to set.
    can_manage: Boolean(exam.can_manage && question_count),
    in_progress: Boolean(exam.in_progress),
    school_location: {
      school_name: boundary?.school_name ?? null,
      enabled: Boolean(boundary?.enabled),
      radius_meters: boundary?.radius_meters ?? null,
    },
  }));
}

/**
 * One learner in one class for one examination. score is null without a result, and receipt_id is
 * null unless there is a finished attempt, so a score can stand without a receipt.
 */
type Taker = {
  exam_id: number;
  section_id: number;
  section_name: string;
  is_active: number;
  student_id: number;
  score: number | null;
  max_grade: number;
  receipt_id: number | null;
  integrity_reason: string | null;
  is_late: number;
  name: string;
};

/** In SQL: the day by which a class has taken the exam `e`: its last one so far or, where none is known, the first of the term. */
const dayOfExam = `COALESCE(min(date(e.available_until, '+8 hours'), (SELECT today())),
  (SELECT start_date FROM terms t WHERE t.school_year_id = e.school_year_id AND t.term = e.term))`;

/** In SQL: a stay `p` counts for the exam `e`. A result does in the class in which it was earned, and is missing where the learner was then. */
const counts = `iif(r.score IS NULL, ${isListedOn(dayOfExam, 'p')},
  e.section_id IS NOT NULL OR ${isPlaceOn(`COALESCE(date(a.submitted_at, '+8 hours'), ${dayOfExam})`, 'p')})`;

/**
 * Who has taken which examination, in the classes whose records the viewer may see. The learners themselves come for one
 * examination at a time.
 */
export function reportExams(call: Call): ExamReportEntry[] {
  const { db, viewer, query } = call;
  const { exam_id, section_id } = readFields(query, { exam_id: optional(id), section_id: optional(id) });
  const exams = examsInReach(call, exam_id ?? undefined);
  // DISTINCT folds the rows that several teaching loads of one class would repeat. For the day of
  // the exam, an end still to come is cut to today, and times get eight hours added first: 17:00
  // UTC on 5 October is already the 6th. Results and attempts are left-joined, so that learners
  // without them still count as not taken.
  const takers = db.all<Taker>(
    `SELECT DISTINCT e.id AS exam_id, s.id AS section_id, s.section_name, s.is_active, p.learner_id AS student_id, r.score,
       e.max_grade, a.id AS receipt_id, a.integrity_reason, a.submitted_at > e.available_until AS is_late,
       n.list_name AS name
     FROM exams e JOIN teaching_loads l JOIN sections s ON ${hasExam}
     JOIN enrollments p ON p.section_id = s.id JOIN learners n ON n.id = p.learner_id
     LEFT JOIN exam_results r ON r.exam_id = e.id AND r.learner_id = p.learner_id
     LEFT JOIN exam_attempts a ON a.exam_id = e.id AND a.learner_id = p.learner_id AND a.finished_at IS NOT NULL
     WHERE e.id IN (SELECT value FROM json_each(:exams)) AND ${isOwnClass(viewer)} AND ${counts}
       AND (:section_id IS NULL OR s.id = :section_id)
     ORDER BY s.section_name, n.sex DESC, n.sort_name`,
    { exams: idList(exams.map((exam) => exam.id)), section_id, ...ownClassOf(viewer) },
  );
  const byExam = groupedBy(takers, (taker) => taker.exam_id);
  // Going through exams, not through the groups, keeps their order. An examination for which no
  // learner came back is left out altogether instead of appearing with zeros.
  return exams.flatMap((exam) => {
    const own = byExam.get(exam.id);
    if (!own) return [];
    // The rows come sorted by section name, and a Map keeps the order of insertion, so the
    // sections need no sorting.
    const sections = groupedBy(own, (taker) => taker.section_id);
    return {
      exam_id: exam.id,
      can_manage: Boolean(exam.can_manage),
      subject_name: exam.subject_name,
      title: exam.title,
      summary: countsOf(own),
      sections: [...sections].map(([id, learners]) => ({
        section_id: id,
        section_name: listedName(learners[0]),
        total: learners.length,
        ...countsOf(learners),
      })),
      learners: exam_id ? own.map(learnerStatus) : [],
    };
  });
}

/**
 * taken and not_taken add up to all takers, passed and failed to those taken. Of 45 learners with
 * 40 scores, 4 of them failing, it gives taken 40, not_taken 5, passed 36 and failed 4.
 */
function countsOf(takers: Taker[]) {
  const taken = takers.filter(({ score }) => score !== null);
  const failed = taken.filter((taker) => isFailingGrade(percentOf(taker))).length;
  return {
    taken: taken.length,
    not_taken: takers.length - taken.length,
    recorded: taken.filter(({ receipt_id }) => receipt_id).length,
    passed: taken.length - failed,
    failed,
    flagged: taken.filter((taker) => integrityFlag(taker)).length,
  };
}

/**
 * Rounded to one decimal: 17 of 30 gives 566.7, then 567, then 56.7. Pass or fail is decided on
 * this rounded figure, the same that is shown. Both callers set learners without a score aside
 * first, so the 0 for null never counts as a failure.
 */
const percentOf = ({ score, max_grade }: Taker) => Math.round((1000 * (score ?? 0)) / max_grade) / 10;

function learnerStatus(taker: Taker) {
  const { student_id, name, receipt_id } = taker;
  if (taker.score === null) return { student_id, name, status: 'not_taken' };
  const percent = percentOf(taker);
  return {
    student_id,
    name,
    status: 'taken',
    result: isFailingGrade(percent) ? 'failed' : 'passed',
    percent,
    recording_status: receipt_id ? 'verified' : 'quillet_only',
    receipt_id,
    integrity_flag: integrityFlag(taker),
  };
}

const reasons: Record<string, string> = { screen_switch: 'Left the exam', screenshot: 'Took a screenshot' };

function integrityFlag({ integrity_reason, is_late }: Taker): string | null {
  // Both at once read "Left the exam · Arrived late". A reason without an entry in reasons adds
  // nothing, and when nothing is left the answer is null, which countsOf takes as not flagged.
  const flags = [integrity_reason && reasons[integrity_reason], is_late && 'Arrived late'];
  return flags.filter(Boolean).join(' · ') || null;
}
