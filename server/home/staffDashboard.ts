/*
 * Builds the dashboard for staff. It starts from the viewer's own sections, takes the learners and
 * graded loads of those, gives each load its grade status, and derives the counts, charts and
 * lists from these shared results. What is counted widens with the viewer's reach: those who reach
 * the whole school get directory figures, others only what their loads and sections touch. Costly
 * parts go through db.remembered, whose keys must name everything the answer depends on.
 */
import { isGradedLoad } from '../../src/class-record/gradedLoads.ts';
import { subsectionName } from '../../src/directory/recordRules.ts';
import type { ChartBar, DashboardData, DashboardLoad } from '../../src/home/dashboard/records.ts';
import { loadRecord } from '../class-record/classRecord.ts';
import { loadsInReach } from '../class-record/reach.ts';
import { manilaDate } from '../core/clock.ts';
import type { Database } from '../core/database.ts';
import { distinct } from '../core/lists.ts';
import type { Call, Viewer } from '../core/request.ts';
import { ownSections } from '../directory/ownSections.ts';
import { answeredSections, hasOffice, reachesSchool } from '../directory/reach.ts';
import { termOn, termsOf } from '../directory/schoolYear.ts';
import { type TeachingLoad, teacherNames } from '../scheduling/loads.ts';
import { activeSubjects } from './activeSubjects.ts';
import { learnersAtRisk } from './attendanceRisk.ts';
import { attendanceOn } from './attendanceToday.ts';
import { type GradeStatus, gradeStatusBy } from './gradeStatus.ts';
import { learnersOf } from './learners.ts';
import { roomsInUse, sectionsWithPrograms } from './places.ts';
import { recentActivity } from './recentActivity.ts';

/**
 * These two parts are worked out only when the request asks for them.
 */
type Asked = { active_subjects: boolean; attendance_risk: boolean };

/** The figures of the classes that a member of staff answers for, and the records behind them. */
export function staffDashboard(call: Call, asked: Asked): DashboardData {
  const { db, viewer, now } = call;
  const today = manilaDate(now);
  const terms = termsOf(db, viewer.school_year_id);
  const current_period = termOn(terms, today);
  const sections = ownSections(call);
  const listed = learnersOf(db, sections);
  // Learners who have left stay in listed, which the grade status is given, but they are kept out
  // of the head count and the learner list.
  const learners = listed.filter(({ has_left }) => !has_left);
  const loads = loadsOf(call, new Set(sections.map(({ id }) => id)));
  // A period that isn't among the year's terms counts as not begun.
  const hasBegun = (period: number) =>
    terms.some(({ term, start_date }) => term === period && start_date <= today);
  const statusOf = gradeStatusBy(db, viewer, loads, listed, hasBegun);
  // Who only teaches, and has a few hours of a colleague's subject, has none of its grades to give.
  const onlyTeaches = answeredSections(db, viewer).length === 0;
  // The status is copied with not_final at 0 rather than changed in place. The load stays in the
  // list and its finalized grades still count; only the pending figure leaves it out.
  const graded = loads.map((load) => {
    const status = statusOf(load);
    const isColleagues = onlyTeaches && load.writer_ids[0] !== viewer.account.teacher_id;
    return { load, status: isColleagues ? { ...status, not_final: 0 } : status };
  });
  // A class comes back once per term under the same id, so three terms of one class are three
  // loads but one class here.
  const classes = distinct(loads, ({ id }) => id);
  const subjects = subjectsOf(db, loads);
  // The offices of the school count the directory's records, also before any class is planned; others those of their loads.
  const seesDirectory = reachesSchool(viewer);
  const teachers = seesDirectory ? everyTeacher(db, viewer.school_id) : teachersOf(db, loads);
  // The rooms are the same for everyone in an office of this school, so the key holds the school,
  // year and term but not the viewer. The narrowing to the viewer's sections has to stay outside
  // the remembered work.
  const allRooms = hasOffice(viewer)
    ? db.remembered(`rooms in use ${viewer.school_id} ${viewer.school_year_id} ${current_period}`, () =>
        roomsInUse(db, viewer.school_id, viewer.school_year_id, current_period),
      )
    : [];
  const names = new Set(sections.map(({ section_name }) => section_name));
  // An office that doesn't reach the whole school sees only rooms where one of its sections meets.
  // Rooms name their sections, so the match is by section name, not id.
  const rooms = reachesSchool(viewer)
    ? allRooms
    : allRooms.filter((room) => room.sections?.some((name) => names.has(name)));
  const scoped_loads = graded.map(({ load, status }) => dashboardLoad(load, status));
  // Sums one figure over all loads, terms included: loads with 5, 0 and 3 not final make 8 pending
  // grades.
  const total = (figure: keyof GradeStatus) => graded.reduce((sum, { status }) => sum + status[figure], 0);
  const followsAttendance = seesAttendance(viewer);
  // The sections themselves are part of the key, so viewers with the same list share an answer and
  // others can't receive it. The date is there too, because attendance and risk change with the
  // day.
  const known = JSON.stringify(sections);
  const ofSections = <Answer>(name: string, work: () => Answer) =>
    db.remembered(`${name} ${today} ${known}`, work);

  // When the risk part isn't asked for or allowed, the && gives false, and spreading false adds no
  // key. The term chart weighs each load by its finalized grades, so a term without any gets no
  // bar.
  return {
    metrics: {
      teaching_loads: classes.length,
      sections: sections.length,
      learners: learners.length,
      teachers: teachers.length,
      rooms: rooms.length,
      pending_grades: total('not_final'),
      computed_grades: total('finalized'),
      subjects: seesDirectory ? countOfSubjects(db, viewer.school_id) : subjects.length,
    },
    charts: {
      loads_by_grade: bars(classes, ({ grade_name }) => grade_name),
      learner_sex: bars(learners, ({ listed }) => listed.sex || 'Not recorded').sort((one, other) =>
        other.label.localeCompare(one.label),
      ),
      // The daily pages are open to every office.
      attendance_today:
        hasOffice(viewer) || followsAttendance
          ? ofSections('attendance today', () => attendanceOn(db, today, sections))
          : [],
      term_completion: bars(
        graded,
        ({ load }) => `Term ${load.period}`,
        ({ status }) => status.finalized,
      ).sort((one, other) => one.label.localeCompare(other.label)),
    },
    show_active_subjects: loads.length > 0,
    active_subjects: asked.active_subjects
      ? activeSubjects(
          db,
          // Each class once, as it stands in the present term.
          distinct(
            [...scoped_loads].sort(
              (one, other) => Number(other.period === current_period) - Number(one.period === current_period),
            ),
            ({ id }) => id,
          ),
          gradesByLoad(graded),
          today,
        )
      : [],
    recent_activity: recentActivity(call),
    // Left out, not empty: an empty list says that nobody is at risk.
    ...(asked.attendance_risk &&
      followsAttendance && {
        attendance_risk: ofSections('attendance risk', () =>
          learnersAtRisk(
            db,
            sections,
            learnersOf(db, sections).filter(({ has_left }) => !has_left),
            today,
          ),
        ),
      }),
    scoped_learners: learners.map(({ listed }) => listed),
    scoped_loads,
    scoped_teachers: teachers,
    scoped_sections: ofSections('programs', () => sectionsWithPrograms(db, sections)),
    scoped_rooms: rooms,
    scoped_subjects: subjects,
    permissions: { can_manage_subjects: viewer.capabilities.has('tavrel.master_data.write') },
    period_mode: 'terms',
    current_period,
  };
}

/** The class records that the viewer may open, of these sections. */
function loadsOf(call: Call, sections: Set<number>): TeachingLoad[] {
  // Three conditions must hold together: the access isn't that of a family, the section is one the
  // viewer answers for, and the load is graded.
  return loadsInReach(call).filter(
    (load) => load.access !== 'family' && sections.has(load.section_id) && isGradedLoad(loadRecord(load)),
  );
}

/** Subject teachers mark their own periods; the learner's days are followed by the adviser and the offices. */
function seesAttendance(viewer: Viewer): boolean {
  // Without an office, advising a class is what counts. With one, the office alone isn't enough:
  // one of the three rights below is needed. Today's attendance chart is open wider, to any
  // office.
  const { flags, capabilities, reach } = viewer;
  if (!hasOffice(viewer)) return reach.has('advisory');
  return (
    flags.has('view_tavrel_record') || flags.has('manage_health') || capabilities.has('anecdotal.manage')
  );
}

function dashboardLoad(load: TeachingLoad, grade_status: GradeStatus): DashboardLoad {
  return {
    id: load.id,
    period: load.period,
    teacher: load.teacher,
    subject: {
      name: load.subject_name,
      code: load.subject_code,
      type: load.subject_type,
      curriculum: load.curriculum,
    },
    section: {
      name: load.section_name,
      grade: load.grade_name,
      base: load.base_name,
      subsection: subsectionName(load.section_name),
    },
    grade_status,
  };
}

/**
 * Adds up the finalized grades of a class over its terms, since its loads share one id: 30 in one
 * term and 28 in the next answer 58. An id with no load answers 0.
 */
function gradesByLoad(graded: { load: TeachingLoad; status: GradeStatus }[]): (loadId: number) => number {
  const totals = new Map<number, number>();
  for (const { load, status } of graded) {
    totals.set(load.id, (totals.get(load.id) ?? 0) + status.finalized);
  }
  return (loadId) => totals.get(loadId) ?? 0;
}

/** All who have hours of these loads. */
export function teachersOf(db: Database, loads: TeachingLoad[]) {
  const nameOf = teacherNames(db);
  // The Set drops a teacher who appears in several loads and keeps the order in which each was
  // first met.
  return [...new Set(loads.flatMap(({ teacher_ids }) => teacher_ids))].map((id) => ({
    id,
    name: nameOf(id),
  }));
}

function everyTeacher(db: Database, schoolId: number) {
  // Includes active teachers without any load, which teachersOf can't find.
  return db.all<{ id: number; name: string }>(
    `SELECT id, spoken_name AS name FROM teachers
     WHERE school_id = ? AND is_active = 1 ORDER BY sort_name`,
    [schoolId],
  );
}

/** Also those that no class has yet: the list that opens from the figure names them. */
function countOfSubjects(db: Database, schoolId: number): number {
  const found = db.get<{ count: number }>(
    'SELECT COUNT(*) AS count FROM subjects WHERE school_id = ? AND is_active = 1',
    [schoolId],
  );
  return found?.count ?? 0;
}

/** The subjects of these loads, with the classes that have them and their teachers. */
export function subjectsOf(db: Database, loads: TeachingLoad[]) {
  const nameOf = teacherNames(db);
  const found = new Map<number, { sections: Set<string>; teachers: Set<string> }>();
  for (const { subject_id, section_name, teacher_ids } of loads) {
    // The same entry is reused for every load of a subject, and its sets absorb the repeats that
    // come from several terms or hours.
    const subject = found.get(subject_id) ?? { sections: new Set(), teachers: new Set() };
    found.set(subject_id, subject);
    subject.sections.add(section_name);
    for (const id of teacher_ids) subject.teachers.add(nameOf(id));
  }
  return [...found].map(([id, { sections, teachers }]) => ({
    id,
    sections: [...sections],
    teachers: [...teachers],
  }));
}

/** The bars of a chart in the order of the rows; an empty bar is left out. */
function bars<Row>(
  rows: Row[],
  label: (row: Row) => string,
  amount: (row: Row) => number = () => 1,
): ChartBar[] {
  // A Map keeps the order in which labels first appear, and that becomes the order of the bars.
  // Rows labelled A, B, A with the default amount of 1 give A 2 and B 1.
  const totals = new Map<string, number>();
  for (const row of rows) totals.set(label(row), (totals.get(label(row)) ?? 0) + amount(row));
  return [...totals].flatMap(([name, total]) => (total > 0 ? [{ label: name, total }] : []));
}
