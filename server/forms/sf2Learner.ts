import { absenceOf, type DayStatus, percentage, resultOf, unmarkedCount } from '../attendance/dayResult.ts';
import type { Moment } from '../attendance/periodClock.ts';
import { attendsOn, type SectionAttendance } from '../attendance/sectionAttendance.ts';
import type { RosterLearner } from '../directory/roster.ts';
import { reasonIn } from './absenceReasons.ts';

/**
 * The results of the days so far, the days with marks still to come in, and the reasons given. A day is incomplete while
 * it has no mark at all, as today is before the first class, or while a period that is over has none: it is kept with
 * the number of those periods.
 */
export function learnerDays(
  { days, recordsOf }: Pick<SectionAttendance, 'days' | 'recordsOf'>,
  learner: RosterLearner,
  now: Moment,
) {
  const results = new Map<string, DayStatus>();
  const incomplete = new Map<string, number>();
  const reasons: { date: string; reason: string }[] = [];
  for (const day of days) {
    const { date } = day;
    if (!day.is_class_day || date > now.date || !attendsOn(learner, date)) continue;
    const records = recordsOf(learner, day);
    const result = resultOf(records);
    if (result) results.set(date, result);
    const unmarked = unmarkedCount(records, date, now);
    const isOpen = records.length === 0 || records.some(({ period }) => !period.closed);
    if (unmarked > 0 || (!result && isOpen)) incomplete.set(date, unmarked);
    for (const { mark } of records) {
      const reason = reasonIn(mark?.remarks ?? null);
      if (reason) reasons.push({ date, reason });
    }
  }
  return { results, incomplete, reasons };
}

/** A month by the results of its days. What is neither absent nor late counts as present, half a day as half. */
export function monthTotals(results: DayStatus[]) {
  const count = (status: DayStatus) => results.filter((result) => result === status).length;
  const half_day_count = results.filter((result) => absenceOf(result) === 0.5).length;
  const absent = count('absent') + half_day_count / 2;
  const late = count('late');
  return {
    days_recorded: results.length,
    present: results.length - absent - late,
    late,
    absent,
    cutting_class: count('cutting_class'),
    half_day_count,
    full_day_absent: count('absent'),
    equivalent_absences: { half_day_absences: half_day_count / 2 },
    attendance_rate: percentage(results.length - absent, results.length),
  };
}
