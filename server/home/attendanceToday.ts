import type { ChartBar } from '../../src/home/dashboard/records.ts';
import type { MarkStatus } from '../attendance/sectionAttendance.ts';
import type { Database } from '../core/database.ts';
import { weekday } from '../core/dates.ts';
import { idList, type SectionRow } from '../directory/reach.ts';
import { weekdayNames } from '../scheduling/schoolDays.ts';

const labels: Record<MarkStatus, string> = {
  present: 'Present',
  late: 'Late',
  absent: 'Absent',
  cutting_class: 'Cutting class',
};

/** The marks that the daily pages of these sections hold for a date, of everyone or of some learners only. */
export function attendanceOn(
  db: Database,
  date: string,
  sections: Pick<SectionRow, 'id'>[],
  learners: number[] | null = null,
): ChartBar[] {
  const ofLearners = learners ? 'AND m.learner_id IN (SELECT value FROM json_each(:learners))' : '';
  const rows = db.all<{ status: MarkStatus; total: number }>(
    `SELECT m.status, COUNT(*) AS total FROM schedule_entries e
     JOIN attendance_marks m ON m.schedule_id = e.id AND m.date = :date
     WHERE e.section_id IN (SELECT value FROM json_each(:sections)) AND m.status IS NOT NULL
       AND e.day = :day AND (e.archived_on IS NULL OR e.archived_on > :date) ${ofLearners}
     GROUP BY m.status
     UNION ALL
     SELECT m.status, COUNT(*) FROM attendance_marks m
     WHERE m.schedule_id = 0 AND m.date = :date AND m.status IS NOT NULL
       AND m.section_id IN (SELECT value FROM json_each(:sections)) ${ofLearners}
     GROUP BY m.status`,
    {
      date,
      day: weekdayNames[weekday(date) - 1] ?? '',
      sections: idList(sections.map(({ id }) => id)),
      ...(learners && { learners: idList(learners) }),
    },
  );
  return Object.entries(labels).flatMap(([status, label]) => {
    const total = rows.filter((row) => row.status === status).reduce((sum, row) => sum + row.total, 0);
    return total > 0 ? [{ label, total }] : [];
  });
}
