/*
 * Puts together what a learner sees of their own school year: subjects with progress, schedule and
 * released grades, and the teachers behind them. The learner's row comes first, since without a
 * place in a class of the viewer's school and year the answer is empty. The loads reached as
 * family are then grouped by subject, and each group is read through its gradebooks. Grades that
 * aren't final are dropped before they reach the answer.
 */
import { gradeDescriptor } from '../../src/class-record/gradeRules.ts';
import type {
  OverviewSubject,
  OverviewTeacher,
  ReleasedGrade,
  StudentOverview,
} from '../../src/home/dashboard/records.ts';
import { loadsInReach, requireLoad } from '../class-record/reach.ts';
import { gradedBook, type LearnerTerm, learnerTerms } from '../class-record/subjectYear.ts';
import type { Database } from '../core/database.ts';
import { distinct } from '../core/lists.ts';
import type { Call } from '../core/request.ts';
import { adviserOfYear } from '../directory/advisers.ts';
import { idList } from '../directory/reach.ts';
import { meetingsOf, type TeachingLoad } from '../scheduling/loads.ts';
import { recordedTasks } from './recordedTasks.ts';

type Learner = {
  id: number;
  firstname: string;
  middlename: string | null;
  lastname: string;
  suffix: string | null;
  name: string;
  sex: string;
  lrn: string;
  section_id: number;
  section: string;
  grade: string;
  adviser_id: number | null;
};

/** A learner's own subjects, teachers and released grades. */
export function studentOverview(call: Call): StudentOverview {
  const { db, viewer } = call;
  // The id comes from the viewer's own account and not from the request, so a student can't ask
  // for someone else.
  const learner = db.get<Learner>(
    `SELECT l.id, l.firstname, l.middlename, l.lastname, l.suffix, l.list_name AS name,
       l.sex, l.lrn, e.section_id, s.section_name AS section, g.name AS grade, ${adviserOfYear} AS adviser_id
     FROM learners l JOIN class_places e ON e.learner_id = l.id
     JOIN sections s ON s.id = e.section_id JOIN grade_levels g ON g.id = s.grade_level_id
     WHERE l.id = ? AND s.school_id = ? AND s.school_year_id = ?`,
    [viewer.account.student_id, viewer.school_id, viewer.school_year_id],
  );
  if (!learner) return { subjects: [], teachers: [], sections: [], student: null };
  // Everything but the two ids goes to the page as student, so a column added to the query is sent
  // along too.
  const { section_id, adviser_id, ...student } = learner;
  // Loads of former classes are included, so one subject can have loads from more than one class.
  const loads = loadsInReach(call, { ofFormerToo: true }).filter(({ access }) => access === 'family');
  // Made once for all subjects, so the learner's stays and former records aren't read again for
  // each.
  const progressOf = recordedTasks(call, learner.id);
  return {
    subjects: distinct(loads, ({ subject_id }) => subject_id).map((load) =>
      subject(
        call,
        loads.filter(({ subject_id }) => subject_id === load.subject_id),
        learner.id,
        progressOf,
      ),
    ),
    teachers: teachersOf(db, loads, learner),
    sections: [{ id: section_id, name: learner.section }],
    student,
    progress_basis:
      'Progress counts the assessments in the class record so far, and those in which you have a score.',
  };
}

/** Of a former class only the terms count that the learner has finished there. */
function subject(
  call: Call,
  loads: TeachingLoad[],
  learnerId: number,
  progressOf: ReturnType<typeof recordedTasks>,
): OverviewSubject {
  // The cast holds because the caller filters by the subject_id of a load in the same list, so at
  // least one is there. That first load gives the subject's name, category and curriculum.
  const [load] = loads as [TeachingLoad];
  // One book per class, not per term: repeated ids are dropped, and the book is opened with the
  // period of the load that is kept.
  const books = distinct(loads, ({ id }) => id).map(({ id, period }) =>
    gradedBook(call.db, requireLoad(call, period, id), learnerId),
  );
  // The terms are object keys and so arrive as text; they become numbers to match the periods of
  // the loads.
  const elsewhere = books.flatMap((record) => Object.keys(record.elsewhere.get(learnerId) ?? {}).map(Number));
  // Terms 2 and 3 here with term 1 elsewhere give 1, 2 and 3. This list then limits both the
  // progress and the grades.
  const periods = [...new Set([...loads.map(({ period }) => period), ...elsewhere])].sort();
  // Several books can hold the same term, so the grades are reduced to one per period. A meeting
  // repeats in the loads of each term and is shown once for its day and starting time.
  return {
    id: load.subject_id,
    name: load.subject_name,
    specialized: load.subject_category === 'specialized',
    category: load.subject_category,
    curriculum: load.curriculum,
    periods,
    progress: progressOf(
      load.subject_id,
      books.map(({ book }) => book),
      periods,
    ),
    teacher_ids: [...new Set(loads.flatMap(({ teacher_ids }) => teacher_ids))],
    description: call.db.get<{ description: string | null }>(
      'SELECT description FROM subjects WHERE id = ?',
      [load.subject_id],
    )?.description,
    finalized_grades: distinct(
      books
        .flatMap((record) => learnerTerms(record)(learnerId))
        .filter(({ period }) => periods.includes(period))
        .flatMap(releasedGrade),
      ({ period }) => period,
    ).sort((one, other) => one.period - other.period),
    schedule: distinct(
      loads.flatMap((one) => meetingsOf(call.db, one)),
      ({ day, time_start }) => `${day} ${time_start}`,
    ).map(({ day, time_start, time_end }) => ({ day, time_start, time_end })),
  };
}

/**
 * Answers a list of one or none, so that flatMap drops the terms that aren't final or have no
 * grade.
 */
function releasedGrade({ period, summary, isFinal }: LearnerTerm): ReleasedGrade[] {
  if (!isFinal || summary.term_grade === null) return [];
  const { written_work, performance_task, quarterly_exam } = summary.components;
  return [
    {
      period,
      grade: summary.term_grade,
      written_work: written_work.weighted_score,
      performance_task: performance_task.weighted_score,
      summative_test: quarterly_exam.weighted_score,
      remarks: gradeDescriptor(summary.term_grade),
    },
  ];
}

/** The class adviser first, then the subject teachers. */
function teachersOf(
  db: Database,
  loads: TeachingLoad[],
  { adviser_id, section }: Learner,
): OverviewTeacher[] {
  // An adviser who also teaches the learner is in this list twice, but the IN below still finds
  // each teacher once.
  const ids = [...(adviser_id ? [adviser_id] : []), ...loads.flatMap(({ teacher_ids }) => teacher_ids)];
  // The comparison t.id <> ? is 0 for the adviser and 1 for the others, which puts the adviser on
  // top. Without an adviser it is null for every row, and the names alone decide.
  const rows = db.all<{ id: number; name: string; position: string; subject_area: string; photo: number }>(
    `SELECT t.id, t.spoken_name AS name, t.position, t.subject_area,
       EXISTS (SELECT 1 FROM photos p WHERE p.owner_type = 'teacher' AND p.owner_id = t.id) AS photo
     FROM teachers t WHERE t.id IN (SELECT value FROM json_each(?)) ORDER BY t.id <> ?, t.sort_name`,
    [idList(ids), adviser_id],
  );
  // An adviser who teaches none of these subjects stays in the list with empty subject_ids. EXISTS
  // gives 0 or 1, hence the Boolean.
  return rows.map(({ id, name, position, subject_area, photo }) => ({
    id,
    name,
    is_adviser: id === adviser_id,
    section: id === adviser_id ? section : null,
    specialization: subject_area,
    position,
    subject_ids: distinct(
      loads.filter(({ teacher_ids }) => teacher_ids.includes(id)),
      ({ subject_id }) => subject_id,
    ).map(({ subject_id }) => subject_id),
    profile_photo_ready: Boolean(photo),
  }));
}
