import type { Database } from '../core/database.ts';
import { datesBetween, daysBetween, weekday } from '../core/dates.ts';
import { invalid } from '../core/errors.ts';
import { idList, type SectionRow } from '../directory/reach.ts';
import {
  type CalendarDay,
  calendarDay,
  calendarOf,
  type SectionCalendar,
  sessionAt,
  termAt,
} from './calendar.ts';

export const weekdayNames = [
  'Monday',
  'Tuesday',
  'Wednesday',
  'Thursday',
  'Friday',
  'Saturday',
  'Sunday',
] as const;

/** An entry of the class program as a period in which attendance is taken. */
export type Period = {
  id: number;
  subject_name: string;
  teacher_id: number | null;
  teacher: string | null;
  room: string | null;
  term: number;
  day: string;
  time_start: string;
  time_end: string;
};

export type SchoolDay = CalendarDay & {
  is_class_day: boolean;
  /** Without a class program, if only until this day, one mark stands for the whole day. */
  takes_whole_day: boolean;
  /** In the order of the clock. Those that the calendar closes are marked and don't count. */
  periods: (Period & { closed: boolean; is_due: boolean })[];
};

/** An entry with the dates between which the class meets. */
export type ProgramEntry = Period & {
  effective_start: string | null;
  effective_end: string | null;
  added_on: string | null;
  /** The day on which the teacher left the school. */
  teacher_left_on?: string | null;
};

/**
 * Attendance asks for a period only since the class was entered. What is marked in it before counts; what isn't is no gap,
 * as the class had no such period then.
 */
const isDue = ({ added_on }: ProgramEntry, date: string): boolean => !added_on || added_on <= date;

const selectProgram = `SELECT e.id, b.name AS subject_name, e.teacher_id, t.spoken_name AS teacher,
    e.room, e.term, e.day, e.time_start, e.time_end, e.effective_start, e.effective_end, e.added_on,
    iif(t.employment_status <> 'active', t.employment_status_date, NULL) AS teacher_left_on`;
const fromProgram = `FROM schedule_entries e
  JOIN subjects b ON b.id = e.subject_id
  LEFT JOIN teachers t ON t.id = e.teacher_id`;

export function programOf(db: Database, sectionId: number): ProgramEntry[] {
  return db.all<ProgramEntry>(
    `${selectProgram} ${fromProgram} WHERE e.section_id = ? AND e.is_async = 0 ORDER BY e.time_start, e.id`,
    [sectionId],
  );
}

/** What a teacher teaches in some sections. */
export function programOfTeacher(
  db: Database,
  teacherId: number,
  sections: Pick<SectionRow, 'id'>[],
): (ProgramEntry & { section_id: number })[] {
  return db.all<ProgramEntry & { section_id: number }>(
    `${selectProgram}, e.section_id ${fromProgram}
     WHERE e.teacher_id = ? AND e.is_async = 0 AND e.section_id IN (SELECT value FROM json_each(?))
     ORDER BY e.time_start, e.id`,
    [teacherId, idList(sections.map(({ id }) => id))],
  );
}

/** The days of a section from one date to another, with the periods that its class program has on them. */
export function schoolDays(
  db: Database,
  section: Pick<SectionRow, 'id' | 'school_id' | 'school_year_id'>,
  start: string,
  end: string,
  program = programOf(db, section.id),
): SchoolDay[] {
  // The dates may come from a request, and nobody else is answered while the days are gone through.
  if (daysBetween(start, end) > 400) throw invalid({ end_date: ['Choose dates of one school year.'] });
  const calendar = calendarOf(db, section);
  return datesBetween(start, end).map((date) => schoolDay(date, calendar, program));
}

/** `known` has the periods of other days by the entries that make them: a term has some sixty days, but five weekdays. */
export function schoolDay(
  date: string,
  calendar: SectionCalendar,
  program: ProgramEntry[],
  known = new Map<string, SchoolDay['periods']>(),
): SchoolDay {
  const term = termAt(calendar.terms, date);
  const name = weekdayNames[weekday(date) - 1];
  const scheduled = program.filter(
    (entry) =>
      entry.term === term &&
      entry.day === name &&
      (entry.effective_start ?? '') <= date &&
      (entry.effective_end ?? date) >= date,
  );
  const inProgram = weekday(date) <= 5 || scheduled.some((entry) => isDue(entry, date));
  const day = calendarDay(date, calendar, inProgram);
  const key = `${day.class_session} ${scheduled.map((entry) => (isDue(entry, date) ? entry.id : -entry.id))}`;
  const periods = known.get(key) ?? scheduled.map((entry) => periodOf(entry, date, day.class_session));
  known.set(key, periods);
  const takes_whole_day = scheduled.every(({ added_on }) => added_on && added_on >= date);
  // Who has classes in the afternoon only has none when the school closes at noon.
  const meets = takes_whole_day || periods.some(({ closed, is_due }) => !closed && is_due);
  const class_session = meets ? day.class_session : 'none';
  return { ...day, class_session, is_class_day: class_session !== 'none', takes_whole_day, periods };
}

function periodOf(
  entry: ProgramEntry,
  date: string,
  session: SchoolDay['class_session'],
): SchoolDay['periods'][number] {
  const { id, subject_name, teacher_id, room, term, day, time_start, time_end } = entry;
  const hasLeft = entry.teacher_left_on && entry.teacher_left_on < date;
  const teacher = hasLeft ? null : entry.teacher;
  const closed = session !== 'full_day' && session !== sessionAt(time_start);
  const is_due = isDue(entry, date);
  return { id, subject_name, teacher_id, teacher, room, term, day, time_start, time_end, closed, is_due };
}
