import { manilaDate, manilaTime } from '../core/clock.ts';
import type { Database } from '../core/database.ts';
import { addDays } from '../core/dates.ts';
import { manyRows } from '../core/manyRows.ts';
import { idList } from '../directory/reach.ts';
import { termsOf } from '../directory/schoolYear.ts';
import { eventsOf } from './calendar.ts';
import { type ProgramEntry, schoolDay } from './schoolDays.ts';
import { isInForce, isPresent, isStanding } from './standing.ts';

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
  teacher_id: number;
  /** The teacher's name. */
  teacher: string;
  /** The year's label. */
  school_year: string;
};

// biome-ignore format: a list of names
const loadColumns: (keyof TeachingLoad)[] = [
  'id', 'period', 'section_id', 'section_name', 'base_name', 'is_active', 'closed_at', 'adviser_id', 'grade_level', 'grade_name', 'subject_id',
  'subject_name', 'subject_code', 'subject_category', 'subject_type', 'curriculum', 'teacher_id', 'teacher',
  'school_year',
];

type Scope = { school_id: number; school_year_id: number };

/**
 * The loads of a school and year, or only those named, one for each term in which the class program has the subject.
 * Until the day of a planned change, that is with the teacher who still has it, and during a substitution with the
 * substitute alone.
 * A term with assessments stays when the program changes, or its grades would be lost to the learners and to the
 * final grade. So does one whose scores all belong to what another subsection shares with it. In a section that was closed
 * nobody teaches any more, but its records still hold the grades of learners who are elsewhere now.
 */
export function teachingLoads(
  db: Database,
  { school_id, school_year_id }: Scope,
  only?: number[],
  { ofClosedToo = false } = {},
): TeachingLoad[] {
  return manyRows<TeachingLoad>(
    db,
    loadColumns,
    `SELECT l.id, n.term AS period, l.section_id, s.section_name, s.base_name, s.is_active, s.closed_at, s.adviser_id,
       g.level AS grade_level, g.name AS grade_name, l.subject_id, b.name AS subject_name, b.code AS subject_code,
       b.category AS subject_category, b.subject_type, b.curriculum, l.teacher_id,
       t.spoken_name AS teacher, y.label AS school_year
     FROM teaching_loads l
     JOIN (SELECT 1 AS term UNION ALL SELECT 2 UNION ALL SELECT 3) n
     JOIN sections s ON s.id = l.section_id
     JOIN school_years y ON y.id = s.school_year_id
     JOIN grade_levels g ON g.id = s.grade_level_id
     JOIN subjects b ON b.id = l.subject_id
     JOIN teachers t ON t.id = l.teacher_id
     WHERE ${ofClosedToo ? '' : 's.is_active = 1 AND'} s.school_id = :school_id AND s.school_year_id = :school_year_id
       ${only ? 'AND l.id IN (SELECT value FROM json_each(:only))' : ''}
       AND (EXISTS (SELECT 1 FROM grade_items i WHERE i.load_id = l.id AND i.period = n.term)
         OR EXISTS (SELECT 1 FROM schedule_entries e WHERE e.section_id = l.section_id AND e.term = n.term
           AND e.subject_id = l.subject_id AND e.teacher_id = l.teacher_id AND ${isPresent}
           AND (${isInForce} OR NOT EXISTS (SELECT 1 FROM schedule_entries WHERE section_id = l.section_id
             AND term = n.term AND subject_id = l.subject_id AND teacher_id <> l.teacher_id AND ${isInForce})))
         OR (EXISTS (SELECT 1 FROM schedule_entries e WHERE e.section_id = l.section_id AND e.term = n.term
             AND e.subject_id = l.subject_id)
           AND EXISTS (SELECT 1 FROM teaching_loads o
             JOIN grade_items i ON i.load_id = o.id AND i.period = n.term AND i.item_scope = 'shared'
             JOIN grade_scores c ON c.item_id = i.id AND c.score IS NOT NULL
             JOIN class_lists p ON p.learner_id = c.learner_id AND p.section_id = l.section_id
             WHERE o.teacher_id = l.teacher_id AND o.subject_id = l.subject_id)))
     ORDER BY s.is_active DESC, g.level, s.section_name, b.name, n.term`,
    { school_id, school_year_id, ...(only && { only: idList(only) }) },
  );
}

type Meeting = { id: number; day: string; time_start: string; time_end: string; subject_name: string };

/** The weekly periods of a load in its term, each under the first id that it had there: what counts them goes by that. */
export function meetingsOf(
  db: Database,
  load: Pick<TeachingLoad, 'section_id' | 'subject_id' | 'teacher_id' | 'period'>,
): Meeting[] {
  return db.all<Meeting>(
    `SELECT (SELECT MIN(o.id) FROM schedule_entries o WHERE o.class_id = e.class_id AND o.subject_id = e.subject_id) AS id,
       e.day, e.time_start, e.time_end, b.name AS subject_name, MIN(COALESCE(e.effective_start, '')) AS since
     FROM schedule_entries e JOIN subjects b ON b.id = e.subject_id
     WHERE ${isStanding} AND e.section_id = ? AND e.subject_id = ? AND e.teacher_id = ? AND e.term = ?
     GROUP BY e.class_id ORDER BY e.class_id`,
    [load.section_id, load.subject_id, load.teacher_id, load.period],
  );
}

/** The load of a teacher's class that runs now or comes next, within the four weeks that a break can last. */
export function nextMeeting(
  db: Database,
  { school_id, school_year_id, teacher_id }: Scope & { teacher_id: number },
  now: Date,
  counts: (loadId: number) => boolean,
): number | null {
  const entries = db.all<ProgramEntry & { load_id: number; section_id: number }>(
    `SELECT e.*, b.name AS subject_name, NULL AS teacher, l.id AS load_id
     FROM schedule_entries e
     CROSS JOIN sections s ON s.id = e.section_id
     JOIN subjects b ON b.id = e.subject_id
     JOIN teaching_loads l ON l.section_id = e.section_id AND l.subject_id = e.subject_id
       AND l.teacher_id = e.teacher_id
     WHERE e.teacher_id = ? AND e.is_async = 0 AND ${isStanding} AND s.school_id = ? AND s.school_year_id = ?
     ORDER BY e.time_start, e.id`,
    [teacher_id, school_id, school_year_id],
  );
  const program = entries.filter(({ load_id }) => counts(load_id));
  const terms = termsOf(db, school_year_id);
  const events = eventsOf(db, { school_id, school_year_id });
  const calendars = new Map(
    program.map(({ section_id }) => [
      section_id,
      {
        terms,
        events: events.filter(
          ({ section_ids }) => section_ids.length === 0 || section_ids.includes(section_id),
        ),
      },
    ]),
  );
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
