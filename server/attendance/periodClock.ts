import { minutesOf } from '../core/dates.ts';
import type { Period } from '../scheduling/schoolDays.ts';
import type { MarkStatus } from './sectionAttendance.ts';

/** A moment by the school's clock: YYYY-MM-DD and HH:MM. */
export type Moment = { date: string; time: string };

const opensBefore = 5;
const lateFrom = 11;
const absentFrom = 20;

/** The clock time some minutes after another one; it goes on at midnight. */
export function timeAfter(time: string, minutes: number): string {
  const total = (minutesOf(time) + minutes + 1_440) % 1_440;
  return `${String(Math.floor(total / 60)).padStart(2, '0')}:${String(total % 60).padStart(2, '0')}`;
}

/** When attendance for a period opens. */
export function opensAt({ time_start }: Pick<Period, 'time_start'>): string {
  return timeAfter(time_start, -opensBefore);
}

/** The arrival times that go with the marks Present and Late. */
export function timeWindows({ time_start }: Pick<Period, 'time_start'>) {
  const at = (minutes: number) => timeAfter(time_start, minutes);
  return {
    present: { min: at(0), max: at(lateFrom - 1) },
    late: { min: at(lateFrom), max: at(absentFrom - 1) },
  };
}

/** The mark of a learner who checks in at this time. */
export function checkInStatus({ time_start }: Pick<Period, 'time_start'>, time: string): MarkStatus {
  const minutes = minutesOf(time) - minutesOf(time_start);
  if (minutes < lateFrom) return 'present';
  return minutes < absentFrom ? 'late' : 'absent';
}

/** Which period a roster opens with: on the day itself the one that runs or ran last, else the first. */
export function periodToShow<P extends Period & { closed: boolean }>(
  periods: P[],
  time: string | null,
  teacherId: number | null,
): P | null {
  const open = periods.filter(({ closed }) => !closed);
  const own = open.filter((period) => teacherId !== null && period.teacher_id === teacherId);
  const choices = own.length > 0 ? own : open.length > 0 ? open : periods;
  const begun = time ? choices.findLast((period) => opensAt(period) <= time) : undefined;
  return begun ?? choices[0] ?? null;
}
