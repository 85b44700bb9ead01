import { checkInMark, periodAt, recordingOpensAt } from '../../src/attendance/periodTimes.ts';
import { minutesOf } from '../core/dates.ts';
import type { Period } from '../scheduling/schoolDays.ts';
import type { MarkStatus } from './sectionAttendance.ts';

export { periodAt, timeAfter } from '../../src/attendance/periodTimes.ts';

/** A moment by the school's clock: YYYY-MM-DD and HH:MM. */
export type Moment = { date: string; time: string };

type Times = Pick<Period, 'time_start' | 'time_end'>;

/** The mark of a learner who checks in at this time. */
export function checkInStatus({ time_start }: Pick<Period, 'time_start'>, time: string): MarkStatus {
  return checkInMark(minutesOf(time) - minutesOf(time_start));
}

/** From five minutes before the start until the end. */
export function isRunning(date: string, { time_start, time_end }: Times, now: Moment): boolean {
  return date === now.date && recordingOpensAt(time_start) <= now.time && now.time <= time_end;
}

/** Which period a roster opens with: that of the time on the day itself, else the first that the class had. Teachers get their own. */
export function periodToShow<P extends Period & { closed: boolean; is_due: boolean }>(
  periods: P[],
  time: string | null,
  teacherId: number | null,
): P | null {
  const open = periods.filter(({ closed }) => !closed);
  const own = open.filter((period) => teacherId !== null && period.teacher_id === teacherId);
  const choices = own.length > 0 ? own : open.length > 0 ? open : periods;
  const first = choices.find(({ is_due }) => is_due) ?? choices[0];
  return (time ? periodAt(choices, time) : first) ?? null;
}
