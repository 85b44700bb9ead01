import { absenceOf, countedRecords, resultOf } from '../attendance/dayResult.ts';
import { type MarkStatus, periodRecords } from '../attendance/sectionAttendance.ts';
import type { Database } from '../core/database.ts';
import { groupedBy } from '../core/lists.ts';
import { manyRows } from '../core/manyRows.ts';
import type { SchoolDay } from '../scheduling/schoolDays.ts';
import type { Span } from '../scheduling/yearLimits.ts';
import type { Attendee } from './perfectAttendance.ts';

/** By section and date. */
type Days = Map<number, Map<string, SchoolDay>>;

/**
 * Sets those days apart that were marked as a whole, or could be, as the class program or a part of it was entered later:
 * which marks are due on them differs from learner to learner.
 */
export function splitByProgram(
  db: Database,
  classDays: Days,
  { start, end }: Span,
): { usual: Days; earlier: Days } {
  const rows = db.all<{ section_id: number; date: string }>(
    `SELECT DISTINCT section_id, date FROM attendance_marks
     WHERE schedule_id = 0 AND status IS NOT NULL AND date BETWEEN ? AND ?`,
    [start, end],
  );
  const marked = new Set(rows.map(({ section_id, date }) => `${section_id} ${date}`));
  const isEarlier = (section: number, { date, periods }: SchoolDay) =>
    periods.some(({ closed, is_due }) => !closed && !is_due) ||
    (periods.length > 0 && marked.has(`${section} ${date}`));
  const those = (earlier: boolean): Days =>
    new Map(
      [...classDays].map(([section, days]) => [
        section,
        new Map([...days].filter(([, day]) => isEarlier(section, day) === earlier)),
      ]),
    );
  return { usual: those(false), earlier: those(true) };
}

export const daysSince = (days: Days, section: number, first: string): SchoolDay[] =>
  [...(days.get(section)?.values() ?? [])].filter(({ date }) => date >= first);

/** Who has all marks of such days, and no absence. */
export function attendedBefore(db: Database, learners: Attendee[], earlier: Days): Attendee[] {
  const daysOf = ({ section_id, enrollment_date }: Attendee) =>
    daysSince(earlier, section_id, enrollment_date);
  const places = learners.flatMap((learner) =>
    daysOf(learner).map(({ date }) => [learner.id, date, learner.section_id]),
  );
  if (places.length === 0) return learners;
  const rows = manyRows<{ learner_id: number; date: string; schedule_id: number; status: MarkStatus }>(
    db,
    ['learner_id', 'date', 'schedule_id', 'status'],
    `SELECT m.learner_id, m.date, m.schedule_id, m.status FROM json_each(:places) p
     CROSS JOIN attendance_marks m ON m.learner_id = p.value ->> 0 AND m.date = p.value ->> 1
     WHERE m.section_id = p.value ->> 2 AND m.status IS NOT NULL`,
    { places: JSON.stringify(places) },
  );
  const marks = groupedBy(rows, ({ learner_id, date }) => `${learner_id} ${date}`);
  return learners.filter((learner) =>
    daysOf(learner).every((day) => {
      const records = periodRecords(day, [], marks.get(`${learner.id} ${day.date}`) ?? []);
      // Who has no mark on a day without open periods has missed nothing.
      if (records.every(({ period }) => period.closed)) return true;
      const result = resultOf(records);
      return countedRecords(records).every(({ mark }) => mark) && result !== null && absenceOf(result) === 0;
    }),
  );
}
