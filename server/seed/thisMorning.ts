/*
 * Finds the periods that have ended by now in Manila, then lets one SQL statement write a mark for
 * each active learner of their sections. Without such periods the JSON list is empty and nothing
 * is inserted.
 */
import { manilaDate, manilaTime } from '../core/clock.ts';
import type { Database } from '../core/database.ts';
import { schoolDays } from '../scheduling/schoolDays.ts';
import type { Section } from './sections.ts';

/** The marks of today's periods that are over, with a few learners absent. */
export function markThisMorning(db: Database, sections: Section[], now: Date): void {
  const date = manilaDate(now);
  const time = manilaTime(now);
  const over = sections.flatMap((section) =>
    schoolDays(db, section, date, date).flatMap(({ periods }) =>
      periods.filter(({ closed, time_end }) => !closed && time_end <= time).map(({ id }) => id),
    ),
  );
  // Learners 5, 28 and 51 are absent and get no arrival time. The left join keeps marks whose
  // teacher has no user, with `recorded_by` null.
  db.run(
    `INSERT INTO attendance_marks
       (learner_id, date, schedule_id, section_id, status, time_in, recorded_by, recorded_at)
     SELECT n.learner_id, :date, e.id, e.section_id, iif(n.learner_id % 23 = 5, 'absent', 'present'),
       iif(n.learner_id % 23 = 5, NULL, e.time_start), u.id, :now
     FROM json_each(:over) p JOIN schedule_entries e ON e.id = p.value
     JOIN enrollments n ON n.section_id = e.section_id AND n.is_active = 1 AND n.exit_type IS NULL
     LEFT JOIN users u ON u.teacher_id = e.teacher_id`,
    { date, now: now.toISOString(), over: JSON.stringify(over) },
  );
}
