import { manilaDate, manilaTime } from '../core/clock.ts';
import type { Database } from '../core/database.ts';
import { addDays } from '../core/dates.ts';
import type { SectionRow } from '../directory/reach.ts';
import { schoolDays } from '../scheduling/schoolDays.ts';
import type { GradeItem } from './items.ts';

type Section = Pick<SectionRow, 'id' | 'school_id' | 'school_year_id'>;
type Coverage = { schedule_id: number; start: string; end: string };

/**
 * How often the period has met up to the moment, and the last day that this covers. Only marks up to that day count
 * as scores, or later meetings would lift a score above what it is measured by.
 */
export function meetingsHeld(db: Database, section: Section, coverage: Coverage, moment: Date) {
  const today = manilaDate(moment);
  const time = manilaTime(moment);
  const hasBegun = (date: string, start: string) => date < today || (date === today && start <= time);
  const meetings = schoolDays(db, section, coverage.start, coverage.end)
    .filter(({ date, periods }) =>
      periods.some(
        ({ id, closed, time_start }) => id === coverage.schedule_id && !closed && hasBegun(date, time_start),
      ),
    )
    .map(({ date }) => date);
  return { held: meetings.length, counted_to: meetings.at(-1) ?? addDays(coverage.start, -1) };
}

/** A point for every meeting that the learner attended while enrolled; no entry for a learner without marks. */
export function attendanceScores(db: Database, item: GradeItem): Record<string, number> {
  const rows = db.all<{ learner_id: number; attended: number }>(
    `SELECT m.learner_id, SUM(m.status IN ('present', 'late')) AS attended
     FROM attendance_marks m
     JOIN enrollments e ON e.learner_id = m.learner_id AND e.section_id = m.section_id
       AND m.date >= e.enrolled_on AND m.date <= COALESCE(e.exit_date, m.date)
     WHERE m.status IS NOT NULL AND m.schedule_id = :schedule AND m.date BETWEEN :start AND :end
       AND m.section_id = (SELECT section_id FROM schedule_entries WHERE id = :schedule)
     GROUP BY m.learner_id`,
    { schedule: item.attendance_schedule_id, start: item.date_given, end: item.attendance_counted_to },
  );
  return Object.fromEntries(
    rows.map(({ learner_id, attended }) => [learner_id, Math.min(attended, item.highest_possible_score)]),
  );
}
