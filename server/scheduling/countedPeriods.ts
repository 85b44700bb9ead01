import type { Database } from '../core/database.ts';
import { datesBetween } from '../core/dates.ts';
import type { SectionRow } from '../directory/reach.ts';
import { schoolDaysBySection } from './daysBySection.ts';
import type { Span } from './yearLimits.ts';

type Section = Pick<SectionRow, 'id' | 'school_id' | 'school_year_id'>;

/** The period is 0 for a mark that stands for the whole day. */
export type CountedPeriod = [section: number, period: number, date: string];

/**
 * The periods whose marks count, as on School Form 2: without those of days that the calendar has closed, if only
 * afterwards, and of classes that the program didn't have on the day. The sections are of one school year. `without` an
 * event, as if that weren't in the calendar.
 */
export function countedPeriods(
  db: Database,
  sections: Section[],
  { start, end }: Span,
  without?: number,
): CountedPeriod[] {
  if (start > end) return [];
  const dayOf = schoolDaysBySection(db, sections, { start, end }, without);
  return sections.flatMap(({ id }) =>
    datesBetween(start, end).flatMap((date): CountedPeriod[] => {
      const { is_class_day, periods } = dayOf(id, date).day;
      if (!is_class_day) return [];
      const open = periods.filter(({ closed }) => !closed);
      return [[id, 0, date], ...open.map((period): CountedPeriod => [id, period.id, date])];
    }),
  );
}

/** The same as JSON, for `:counted` in SQL. A mark changes nothing in it. */
export const countedInSql = (db: Database, sections: Section[], { start, end }: Span): string =>
  db.remembered(`counted periods ${start} ${end} ${sections.map(({ id }) => id)}`, () =>
    JSON.stringify(countedPeriods(db, sections, { start, end })),
  );

/**
 * In SQL: the learner of a mark `m` was in its class on the day. A large school has half a million marks, so only those of
 * learners who have come, left or moved are looked up, by the learner: the plus keeps the index of the class out of it.
 */
export const wasInClass = `iif(m.learner_id IN (
    SELECT e.learner_id FROM (SELECT MIN(value ->> 2) AS day FROM json_each(:counted)) first
    JOIN school_years y ON first.day BETWEEN y.start_date AND y.end_date
    JOIN enrollments e ON e.school_year_id = y.id
    WHERE e.exit_date IS NOT NULL OR e.enrolled_on > first.day
    UNION ALL SELECT learner_id FROM withdrawn_stays),
  EXISTS (SELECT 1 FROM enrollments e WHERE e.learner_id = m.learner_id AND +e.section_id = m.section_id
    AND m.date BETWEEN e.enrolled_on AND COALESCE(e.exit_date, m.date)), 1)`;

/** In SQL: a mark `m` for the whole day counts for a learner who has none in a period. */
const standsAlone = `NOT EXISTS (SELECT 1 FROM attendance_marks o
    WHERE o.learner_id = m.learner_id AND o.date = m.date AND o.section_id = m.section_id AND o.status IS NOT NULL
      AND (o.schedule_id, o.date) IN (
        SELECT value ->> 1, value ->> 2 FROM json_each(:counted) WHERE value ->> 1 > 0))`;

/** In SQL: that a mark `m` is one of them. */
export const isCounted = `(m.section_id, m.schedule_id, m.date) IN (
    SELECT value ->> 0, value ->> 1, value ->> 2 FROM json_each(:counted))
  AND ${wasInClass} AND (m.schedule_id > 0 OR ${standsAlone})`;

const wholeDays = `FROM attendance_marks m WHERE m.schedule_id = 0 AND m.status IS NOT NULL AND ${isCounted}`;

/** In SQL: section, learner and status of the marks of the periods in `:counted`. */
export const countedMarks = `(
  SELECT p.value ->> 0 AS section_id, m.learner_id, m.status FROM json_each(:counted) p
  CROSS JOIN attendance_marks m ON m.schedule_id = p.value ->> 1 AND m.date = p.value ->> 2
  WHERE p.value ->> 1 > 0 AND m.status IS NOT NULL AND ${wasInClass}
  UNION ALL
  SELECT m.section_id, m.learner_id, m.status ${wholeDays})`;

const marksOfPeriod = (status: string) => `(SELECT COUNT(*) FROM attendance_marks m
    WHERE m.schedule_id = p.value ->> 1 AND m.date = p.value ->> 2 AND m.status ${status} AND ${wasInClass})`;

/**
 * In SQL: how many of these marks each section has, and how many of them say that the learner was there. Each period is
 * counted in its index: to sort a million marks by section takes seconds.
 */
export const countsOfSections = `(
  SELECT section_id, SUM(marks) AS marks, SUM(attended) AS attended FROM (
    SELECT p.value ->> 0 AS section_id, ${marksOfPeriod('IS NOT NULL')} AS marks,
      ${marksOfPeriod("IN ('present', 'late')")} AS attended
    FROM json_each(:counted) p WHERE p.value ->> 1 > 0
    UNION ALL
    SELECT m.section_id, 1, m.status IN ('present', 'late') ${wholeDays})
  GROUP BY section_id)`;
