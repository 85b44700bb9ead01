/*
 * Counts the marks of one date by status and turns them into the bars of a chart. The query reads
 * the marks through countedMarks, with the result of countedInSql as its parameter.
 */
import type { ChartBar } from '../../src/home/dashboard/records.ts';
import type { MarkStatus } from '../attendance/sectionAttendance.ts';
import type { Database } from '../core/database.ts';
import { idList, type SectionRow } from '../directory/reach.ts';
import { countedInSql, countedMarks } from '../scheduling/countedPeriods.ts';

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
  sections: SectionRow[],
  learners: number[] | null = null,
): ChartBar[] {
  // Null stands for everyone, whereas an empty list matches nobody and so gives no bars.
  const marks = learners
    ? `${countedMarks} WHERE learner_id IN (SELECT value FROM json_each(:learners))`
    : countedMarks;
  const rows = db.all<{ status: MarkStatus; total: number }>(
    `SELECT status, COUNT(*) AS total FROM ${marks} GROUP BY status`,
    {
      counted: countedInSql(db, sections, { start: date, end: date }),
      ...(learners && { learners: idList(learners) }),
    },
  );
  // Going through the labels fixes the order of the bars, which GROUP BY doesn't promise. A status
  // without marks gets no bar.
  return Object.entries(labels).flatMap(([status, label]) => {
    const total = rows.find((row) => row.status === status)?.total ?? 0;
    return total > 0 ? [{ label, total }] : [];
  });
}
