/*
 * Makes one graded attendance item for a load of the current term whose teacher is also the
 * adviser of the class. The meetings held up to now give the highest possible score, so the marks
 * and the schedule must be there before.
 */
import { meetingsHeld } from '../class-record/attendanceScores.ts';
import type { Database, SqlValue } from '../core/database.ts';
import { meetingsOf, type TeachingLoad } from '../scheduling/loads.ts';
import type { Term } from './years.ts';

/** In the subject that they teach to their own class, advisers also grade the attendance of one weekday. */
export function buildAttendanceItems(db: Database, loads: TeachingLoad[], current: Term, now: Date) {
  return loads.flatMap((load): Record<string, SqlValue>[] => {
    // The first meeting of the load decides the weekday; a load without meetings gives no item.
    const [meeting] = meetingsOf(db, load);
    if (load.period !== current.term || load.teacher_id !== load.adviser_id || !meeting) return [];
    const { held, counted_to, days } = meetingsHeld(
      db,
      { id: load.section_id, school_id: 1, school_year_id: current.school_year_id },
      { schedule_id: meeting.id, start: current.start_date, end: current.end_date },
      now,
    );
    // The range runs to the end of the term, while attendance_counted_to keeps how far the score
    // and days have been counted.
    return [
      {
        load_id: load.id,
        period: load.period,
        component: 'written_work',
        source_type: 'attendance',
        title: `Attendance on ${meeting.day}s`,
        highest_possible_score: held,
        date_given: current.start_date,
        time_given: meeting.time_start,
        attendance_end_date: current.end_date,
        attendance_range_type: 'term',
        attendance_schedule_id: meeting.id,
        attendance_counted_to: counted_to,
        attendance_days: JSON.stringify(days),
        recorded_at: now.toISOString(),
      },
    ];
  });
}
