import { manilaDate, manilaTime, todayOf } from '../core/clock.ts';
import type { Database } from '../core/database.ts';
import { addDays } from '../core/dates.ts';
import { manyRows } from '../core/manyRows.ts';
import { idList } from '../directory/reach.ts';
import { termsOf } from '../directory/schoolYear.ts';
import { calendarsOf, eventsOf } from './calendar.ts';
import { type ProgramEntry, schoolDay } from './schoolDays.ts';
import { isPresent, isStanding } from './standing.ts';
import { subjectTeachers, subjectWriters } from './subjectTeachers.ts';

/** A class record in one of its terms, with who has the subject now. It has one id, whoever teaches it. */
export type TeachingLoad = {
  id: number;
  /** The term, 1 to 3. */
  period: number;
  section_id: number;
  section_name: string;
  base_name: string;
  /** 0 once the section is closed. */
  is_active: number;
  closed_at: string | null;
  adviser_id: number | null;
  grade_level: number;
  grade_name: string;
  subject_id: number;
  subject_name: string;
  subject_code: string;
  subject_category: string;
  subject_type: string;
  curriculum: string;
  /** Who has the most hours of it. */
  teacher_id: number;
  /** All who have hours of it. */
  teacher_ids: number[];
  /** Who may write in it: once the term is over, not only they, and none of them who has left. */
  writer_ids: number[];
  /** The teacher's name. */
  teacher: string;
  /** The year's label. */
  school_year: string;
};

type RecordRow = Omit<TeachingLoad, 'teacher_id' | 'teacher_ids' | 'writer_ids' | 'teacher'> & {
  first_teacher: number;
};

// biome-ignore format: a list of names
const recordColumns: (keyof RecordRow)[] = [
  'id', 'period', 'section_id', 'section_name', 'base_name', 'is_active', 'closed_at', 'adviser_id', 'grade_level', 'grade_name', 'subject_id',
  'subject_name', 'subject_code', 'subject_category', 'subject_type', 'curriculum', 'school_year', 'first_teacher',
];

type Scope = { school_id: number; school_year_id: number };

/**
 * The class records of a school and year, or only those named, once for each term in which the class program has the
 * subject. A term with assessments stays when the program changes, or its grades would be lost to the learners and to the
 * final grade. In a section that was closed nobody teaches any more, but its records still hold the grades of learners who
 * are elsewhere now.
 */
export function teachingLoads(
  db: Database,
  { school_id, school_year_id }: Scope,
  only?: number[],
  { ofClosedToo = false } = {},
): TeachingLoad[] {
  const rows = manyRows<RecordRow>(
    db,
    recordColumns,
    `SELECT r.id, n.term AS period, r.section_id, s.section_name, s.base_name, s.is_active, s.closed_at, s.adviser_id,
       g.level AS grade_level, g.name AS grade_name, r.subject_id, b.name AS subject_name, b.code AS subject_code,
       b.category AS subject_category, b.subject_type, b.curriculum, y.label AS school_year, l.teacher_id AS first_teacher
     FROM class_records r
     JOIN teaching_loads l ON l.id = r.id
     JOIN (SELECT 1 AS term UNION ALL SELECT 2 UNION ALL SELECT 3) n
     JOIN sections s ON s.id = r.section_id
     JOIN school_years y ON y.id = s.school_year_id
     JOIN grade_levels g ON g.id = s.grade_level_id
     JOIN subjects b ON b.id = r.subject_id
     WHERE ${ofClosedToo ? '' : 's.is_active = 1 AND'} s.school_id = :school_id AND s.school_year_id = :school_year_id
       ${only ? 'AND r.id IN (SELECT value FROM json_each(:only))' : ''}
       AND (EXISTS (SELECT 1 FROM grade_items i WHERE i.load_id = r.id AND i.period = n.term)
         OR EXISTS (SELECT 1 FROM schedule_entries e WHERE e.section_id = r.section_id AND e.term = n.term
           AND e.subject_id = r.subject_id AND e.teacher_id IS NOT NULL AND ${isPresent}))
     ORDER BY s.is_active DESC, g.level, s.section_name, b.name, n.term`,
    { school_id, school_year_id, ...(only && { only: idList(only) }) },
  );
  const teachersOf = subjectTeachers(db, school_year_id);
  const writersOf = subjectWriters(db, { school_id, school_year_id });
  const today = todayOf(db);
  const nameOf = teacherNames(db);
  return rows.map(({ first_teacher, ...row }) => {
    const present = teachersOf(row, today);
    const teacher_ids = present.length > 0 ? present : [first_teacher];
    const [teacher_id = first_teacher] = teacher_ids;
    const writers = writersOf(row, today);
    const writer_ids = writers.length > 0 ? writers : teacher_ids;
    return Object.assign(row, { teacher_id, teacher_ids, writer_ids, teacher: nameOf(teacher_id) });
  });
}

/** Those of some sections, also of closed ones. */
export function loadsOfSections(db: Database, year: Scope, sections: number[]): TeachingLoad[] {
  const records = db.all<{ id: number }>(
    'SELECT id FROM class_records WHERE section_id IN (SELECT value FROM json_each(?))',
    [idList(sections)],
  );
  const ids = records.map(({ id }) => id);
  return teachingLoads(db, year, ids, { ofClosedToo: true });
}

/** The function that answers a teacher's name. */
export function teacherNames(db: Database): (teacher: number) => string {
  const names = db.remembered('names of teachers', () => {
    const teachers = db.all<{ id: number; name: string }>('SELECT id, spoken_name AS name FROM teachers');
    return new Map(teachers.map(({ id, name }) => [id, name]));
  });
  return (teacher) => names.get(teacher) ?? '';
}

/** The records of all subjects that a teacher has or had, or will have. */
export const recordIdsOf = (db: Database, teacher: number | null): number[] =>
  db
    .all<{ id: number }>(
      `SELECT r.id FROM teaching_loads l
       JOIN class_records r ON r.section_id = l.section_id AND r.subject_id = l.subject_id WHERE l.teacher_id = ?`,
      [teacher],
    )
    .map(({ id }) => id);

/** Those of the subjects that a teacher has now. */
export const loadsTaughtBy = (db: Database, year: Scope, teacher: number): TeachingLoad[] =>
  teachingLoads(db, year, recordIdsOf(db, teacher)).filter(({ teacher_ids }) =>
    teacher_ids.includes(teacher),
  );

type Meeting = { id: number; day: string; time_start: string; time_end: string; subject_name: string };

/** The weekly periods of a class record in its term, each under the first id that it had there: what counts them goes by that. */
export function meetingsOf(
  db: Database,
  load: Pick<TeachingLoad, 'section_id' | 'subject_id' | 'period'>,
): Meeting[] {
  return db.all<Meeting>(
    `SELECT (SELECT MIN(o.id) FROM schedule_entries o WHERE o.class_id = e.class_id AND o.subject_id = e.subject_id) AS id,
       e.day, e.time_start, e.time_end, b.name AS subject_name, MIN(COALESCE(e.effective_start, '')) AS since
     FROM schedule_entries e JOIN subjects b ON b.id = e.subject_id
     WHERE ${isStanding} AND e.section_id = ? AND e.subject_id = ? AND e.teacher_id IS NOT NULL AND e.term = ?
     GROUP BY e.class_id ORDER BY e.class_id`,
    [load.section_id, load.subject_id, load.period],
  );
}

/** The record of a teacher's class that runs now or comes next, within the four weeks that a break can last. */
export function nextMeeting(
  db: Database,
  { school_id, school_year_id, teacher_id }: Scope & { teacher_id: number },
  now: Date,
  counts: (loadId: number) => boolean,
): number | null {
  const entries = db.all<ProgramEntry & { load_id: number; section_id: number }>(
    `SELECT e.*, b.name AS subject_name, NULL AS teacher, r.id AS load_id
     FROM schedule_entries e
     CROSS JOIN sections s ON s.id = e.section_id
     JOIN subjects b ON b.id = e.subject_id
     JOIN class_records r ON r.section_id = e.section_id AND r.subject_id = e.subject_id
     WHERE e.teacher_id = ? AND e.is_async = 0 AND ${isStanding} AND s.school_id = ? AND s.school_year_id = ?
     ORDER BY e.time_start, e.id`,
    [teacher_id, school_id, school_year_id],
  );
  const program = entries.filter(({ load_id }) => counts(load_id));
  const calendarOf = calendarsOf(
    db,
    termsOf(db, school_year_id),
    eventsOf(db, { school_id, school_year_id }),
  );
  const calendars = new Map(program.map(({ section_id }) => [section_id, calendarOf(section_id)]));
  const today = manilaDate(now);
  const time = manilaTime(now);
  for (let ahead = 0; ahead <= 28 && program.length > 0; ahead++) {
    const date = addDays(today, ahead);
    const next = program.find((entry) => {
      const calendar = calendars.get(entry.section_id);
      const [period] = calendar ? schoolDay(date, calendar, [entry]).periods : [];
      return period && !period.closed && (ahead > 0 || period.time_end > time);
    });
    if (next) return next.load_id;
  }
  return null;
}
