import type { Database } from '../core/database.ts';
import { datesBetween } from '../core/dates.ts';
import type { SectionRow } from '../directory/reach.ts';
import { schoolDaysBySection } from './daysBySection.ts';
import type { Span } from './yearLimits.ts';

type Section = Pick<SectionRow, 'id' | 'school_id' | 'school_year_id'>;

/** The period is 0 on a day without a class program. */
export type CountedPeriod = [section: number, period: number, date: string];

/**
 * The periods whose marks count, as on School Form 2: without those of days that the calendar has closed, if only
 * afterwards, and of classes that the program didn't have on the day. The sections are of one school year.
 */
export function countedPeriods(db: Database, sections: Section[], { start, end }: Span): CountedPeriod[] {
  if (start > end) return [];
  const dayOf = schoolDaysBySection(db, sections, { start, end });
  return sections.flatMap(({ id }) =>
    datesBetween(start, end).flatMap((date): CountedPeriod[] => {
      const { is_class_day, periods } = dayOf(id, date).day;
      if (!is_class_day) return [];
      if (periods.length === 0) return [[id, 0, date]];
      return periods.flatMap((period): CountedPeriod[] => (period.closed ? [] : [[id, period.id, date]]));
    }),
  );
}

/** The same as JSON, for `:counted` in SQL. A mark changes nothing in it. */
export const countedInSql = (db: Database, sections: Section[], { start, end }: Span): string =>
  db.remembered(`counted periods ${start} ${end} ${sections.map(({ id }) => id)}`, () =>
    JSON.stringify(countedPeriods(db, sections, { start, end })),
  );

/** In SQL: section and status of the marks of the periods in `:counted`. */
export const countedMarks = marksWith('');
/** With the learner, for which each mark itself must be read and not only an index. */
export const countedMarksOfLearners = marksWith('m.learner_id,');

function marksWith(learner: string): string {
  return `(
  SELECT p.value ->> 0 AS section_id, ${learner} m.status FROM json_each(:counted) p
  CROSS JOIN attendance_marks m ON m.schedule_id = p.value ->> 1 AND m.date = p.value ->> 2
  WHERE p.value ->> 1 > 0 AND m.status IS NOT NULL
  UNION ALL
  SELECT m.section_id, ${learner} m.status FROM attendance_marks m
  WHERE m.schedule_id = 0 AND m.status IS NOT NULL AND (m.date, m.section_id) IN (
    SELECT value ->> 2, value ->> 0 FROM json_each(:counted) WHERE value ->> 1 = 0))`;
}

/** In SQL: that a mark `m` is one of them. */
export const isCounted = `(m.section_id, m.schedule_id, m.date) IN (
  SELECT value ->> 0, value ->> 1, value ->> 2 FROM json_each(:counted))`;
