import type { ClassDates, SectionMetrics } from '../../src/scheduling/programEntries.ts';
import { manilaDate } from '../core/clock.ts';
import type { Database, SqlValue } from '../core/database.ts';
import { addDays, latest, minutesOf } from '../core/dates.ts';
import type { Call } from '../core/request.ts';
import { leftOn } from '../directory/employment.ts';
import { isWithinScope, sectionRows } from '../directory/reach.ts';
import { datesOn, exceptionOn, isSameHour } from './classPlan.ts';
import { countedInSql, countedMarks } from './countedPeriods.ts';
import { isStanding } from './standing.ts';
import { type ClassRow, cardOf, nextLesson, storedClassOf } from './storedClass.ts';
import { hourOf } from './storedPlan.ts';
import type { Span } from './yearLimits.ts';

type EntryRow = ClassRow & {
  section_name: string;
  grade_level: number;
  subject_name: string;
  subject_code: string;
  category: string;
  subject_type: string;
  curriculum: string;
  subject_grade: number | null;
  present_teacher_id: number | null;
  teacher: string | null;
  teacher_photo: number;
  is_planned: number;
  is_async: number;
  weekly_hours: number | null;
  async_availability: string | null;
  staffing_marked: number;
  offered_terms: string;
  is_open: number;
};

/**
 * In SQL: the teacher `t` of the entry `e` of the section `s`. Who leaves the school has no classes from then on; the terms
 * that were over by then keep the name. Needs the value `:today`.
 */
export const teacherOfEntry = `LEFT JOIN terms n ON n.school_year_id = s.school_year_id AND n.term = e.term
  LEFT JOIN teachers t ON t.id = e.teacher_id AND COALESCE(${leftOn} > min(:today, n.end_date), 1)`;

/**
 * In SQL: the classes of `:sections`, each once, with their teachers. One that lacks a teacher on some of the days to come
 * stands with the first of them. Needs the value `:today`, too.
 */
export const staffedClasses = `(
  SELECT e.id, e.section_id, e.subject_id, e.term, t.id AS teacher_id,
    MIN((t.id IS NOT NULL) || COALESCE(e.effective_start, '')) AS first
  FROM schedule_entries e JOIN sections s ON s.id = e.section_id ${teacherOfEntry}
  WHERE COALESCE(e.effective_end > :today, 1) AND e.section_id IN (SELECT value FROM json_each(:sections)) GROUP BY e.class_id)`;

/** In SQL, of a section `s` and a day of a term `n`: the section was still there. */
const wasOpenOn = (day: string) =>
  `(s.is_active = 1 OR COALESCE(date(s.closed_at, '+8 hours') >= n.${day}, 1))`;
/** A section keeps the program of the term in which it was closed. Its teachers no longer have these hours. */
const isOf = {
  section_id: `e.section_id = :value AND ${wasOpenOn('start_date')}`,
  teacher_id: `e.teacher_id = :value AND t.id IS NOT NULL AND ${wasOpenOn('end_date')}`,
};

/** The entries of a class or teacher program that are still to come, as the client's grid reads them. */
export function scheduleEntries(
  call: Call,
  filter: { section_id: number } | { teacher_id: number },
  term: number,
) {
  const { db, viewer, now } = call;
  const [[column, value]] = Object.entries(filter) as [[keyof typeof isOf, SqlValue]];
  const today = manilaDate(now);
  const standing = db.all<EntryRow>(
    `SELECT e.*, EXISTS (SELECT 1 FROM class_plans p WHERE p.class_id = e.class_id) AS is_planned, s.section_name, s.is_active AS is_open, g.level AS grade_level, b.name AS subject_name, b.code AS subject_code, b.category,
       b.subject_type, b.curriculum, bg.level AS subject_grade, t.id AS present_teacher_id,
       t.spoken_name AS teacher,
       EXISTS (SELECT 1 FROM photos p WHERE p.owner_type = 'teacher' AND p.owner_id = t.id) AS teacher_photo,
       (SELECT json_group_array(DISTINCT o.term) FROM schedule_entries o WHERE ${isStanding}
         AND o.section_id = e.section_id AND o.subject_id = e.subject_id AND o.teacher_id IS e.teacher_id
         AND o.day = e.day
       ) AS offered_terms
     FROM schedule_entries e
     JOIN sections s ON s.id = e.section_id
     JOIN grade_levels g ON g.id = s.grade_level_id
     JOIN subjects b ON b.id = e.subject_id
     LEFT JOIN grade_levels bg ON bg.id = b.grade_level_id
     ${teacherOfEntry}
     WHERE ${isStanding} AND e.term = :term AND s.school_id = :school_id
       AND s.school_year_id = :school_year_id AND ${isOf[column]}
     ORDER BY e.time_start, e.id`,
    { term, value, today, school_id: viewer.school_id, school_year_id: viewer.school_year_id },
  );
  const cards = standing.flatMap((row) => {
    const dates = datesOf(call, row);
    return dates ? [{ row, dates }] : [];
  });
  const recent = { start: addDays(today, -28), end: today };
  const metrics = new Map<number, SectionMetrics>();
  for (const { row } of cards) {
    const { section_id } = row;
    if (!metrics.has(section_id)) metrics.set(section_id, metricsOf(db, section_id, recent));
  }
  return cards.map(({ row, dates }) => ({
    id: row.id,
    class_id: row.class_id,
    day: row.day,
    time_start: row.time_start,
    time_end: row.time_end,
    subject: {
      id: row.subject_id,
      name: row.subject_name,
      code: row.subject_code,
      category: row.category,
      subject_type: row.subject_type,
      curriculum: row.curriculum,
      grade_level: row.subject_grade,
    },
    section_id: row.section_id,
    section_name: row.section_name,
    grade_level: row.grade_level,
    teacher: row.present_teacher_id
      ? { id: row.present_teacher_id, name: row.teacher, profile_photo_ready: Boolean(row.teacher_photo) }
      : null,
    teacher_id: row.present_teacher_id,
    room: row.room,
    is_async: Boolean(row.is_async),
    weekly_hours: row.weekly_hours,
    async_availability: row.async_availability,
    effective_end: row.effective_end,
    ...dates,
    duration_minutes: minutesOf(row.time_end) - minutesOf(row.time_start),
    semester: row.term,
    offered_terms: (JSON.parse(row.offered_terms) as number[]).sort(),
    can_update_location: Boolean(row.is_open) && mayMove(call, row.section_id, row.present_teacher_id),
    staffing_marked: Boolean(row.staffing_marked),
    section_metrics: metrics.get(row.section_id),
  }));
}

type CardDates = Pick<ClassDates, 'effective_start'> & { class_dates?: ClassDates };

/** The dates on a card, and those of its form where they are others. None once the class has met for the last time, today. */
function datesOf(call: Call, row: EntryRow): CardDates | null {
  const { effective_start, effective_end, is_planned } = row;
  if (!effective_start && !effective_end && !is_planned) return { effective_start };
  const stored = storedClassOf(call, row);
  const card = cardOf(call, row, stored);
  const { end_date } = stored.term;
  // A substitute had it until the last day of the term.
  if ((effective_start ?? '') > end_date) return card.today > end_date ? { effective_start: null } : null;
  const isOver = effective_end === card.today && !nextLesson(call, row, stored.term);
  if (isOver && !exceptionOn(stored.plan, card.date)) return null;
  const { start, end } = datesOn(stored.plan, card);
  const isToCome = (effective_start ?? '') > latest(card.open, card.today);
  const since = isToCome ? effective_start : sinceWhen(stored.rows, row);
  const isOther = start !== since || end !== effective_end;
  return {
    effective_start: since,
    ...(isOther && { class_dates: { effective_start: start, effective_end: end } }),
  };
}

/** Another room makes no other class of it. */
function sinceWhen(rows: ClassRow[], row: ClassRow): string | null {
  const before = rows.find(
    ({ effective_end }) => effective_end && addDays(effective_end, 1) === row.effective_start,
  );
  const isOneClass = before && isSameHour({ ...hourOf(before), room: row.room }, hourOf(row));
  return isOneClass ? sinceWhen(rows, { ...before, room: row.room }) : row.effective_start;
}

/** Whoever plans the schedules, and the teacher whose class it is. */
export function mayMove({ db, viewer }: Call, section: number, teacherId: number | null): boolean {
  const { capabilities, account } = viewer;
  if (capabilities.has('tavrel.schedules.write') && isWithinScope(db, viewer, section)) return true;
  return capabilities.has('tavrel.encode') && teacherId !== null && teacherId === account.teacher_id;
}

/** The size of a section, and the share of its periods of the last four weeks that its learners attended. */
function metricsOf(db: Database, sectionId: number, recent: Span): SectionMetrics {
  const roster = db.get<{ learners: number; male: number | null }>(
    `SELECT COUNT(*) AS learners, SUM(l.sex = 'Male') AS male
     FROM stays_now e JOIN learners l ON l.id = e.learner_id
     WHERE e.section_id = ?`,
    [sectionId],
  );
  const marks = db.get<{ attended: number | null; marked: number }>(
    `SELECT SUM(status IN ('present', 'late')) AS attended, COUNT(*) AS marked FROM ${countedMarks}
     WHERE learner_id IN (SELECT learner_id FROM stays_now WHERE section_id = :section)`,
    {
      counted: countedInSql(db, sectionRows(db, [sectionId]), recent),
      section: sectionId,
    },
  );
  const learners = roster?.learners ?? 0;
  const male = roster?.male ?? 0;
  const percentage = marks?.marked ? Math.round(((marks.attended ?? 0) / marks.marked) * 100) : 0;
  return { learners, male, female: learners - male, percentage };
}
