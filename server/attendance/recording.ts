import { dateLabel } from '../../src/app/dates/calendarDates.ts';
import { formatClockTime } from '../../src/app/dates/clockText.ts';
import type { RefusalCode } from '../../src/app/http/reply.ts';
import { recordingOpensAt } from '../../src/attendance/periodTimes.ts';
import type { SchoolDay } from '../scheduling/schoolDays.ts';
import { isRunning, type Moment } from './periodClock.ts';

/** In which function someone takes the attendance of a section. */
export type Recorder = { as: 'manager' | 'adviser' | 'beadle' } | { as: 'teacher'; teacher_id: number };

type ScheduledPeriod = SchoolDay['periods'][number];

export const closedText = 'This section was closed and takes no more attendance.';
export const notTheirs = 'You may not record the attendance of this section.';
const choosePeriod = 'Choose one of the scheduled periods of this day.';
const noPeriods = 'No scheduled periods are available for this day.';
const futureDay = 'Future attendance cannot be taken.';

/** By which the client knows what to do about a refusal. */
export function codeOf(reason: string): RefusalCode | undefined {
  if (reason === futureDay) return 'future_day';
  return reason === choosePeriod || reason === noPeriods ? 'not_scheduled' : undefined;
}

/** Why this attendance can't be recorded at this moment, as a text for the user; null when it can. */
export function refusal(
  recorder: Recorder | null,
  day: SchoolDay,
  period: ScheduledPeriod | null,
  now: Moment,
): string | null {
  if (!recorder) return notTheirs;
  if (day.date > now.date) return futureDay;
  if (!day.is_class_day) return `There are no classes on ${dateLabel(day.date)}.`;
  if (period?.closed) return 'The school calendar closes this period.';
  if (!period && !day.takes_whole_day) return choosePeriod;
  if (recorder.as === 'beadle') {
    return period && isRunning(day.date, period, now)
      ? null
      : 'A beadle records the attendance of the present class, while it runs.';
  }
  if (recorder.as === 'teacher' && period?.teacher_id !== recorder.teacher_id) {
    return 'You may record the attendance of your own periods only.';
  }
  if (period && day.date === now.date && now.time < recordingOpensAt(period.time_start)) {
    return `Attendance for this period opens at ${formatClockTime(recordingOpensAt(period.time_start))}.`;
  }
  return null;
}

/** Why someone can't set a whole day at once, which includes the periods still to come. */
export function patternRefusal(recorder: Recorder | null, day: SchoolDay, now: Moment): string | null {
  if (recorder?.as === 'teacher' || recorder?.as === 'beadle') {
    return 'Only the class adviser may set the attendance of a whole day.';
  }
  const period = day.periods.find(({ closed }) => !closed) ?? null;
  if (recorder && day.is_class_day && !period) return noPeriods;
  return refusal(recorder, day, period, { ...now, time: '23:59' });
}
