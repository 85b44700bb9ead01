import type { AttendanceMark } from './marks';

/** When attendance of a period is taken, for the screens and the school server alike. Times are HH:MM, 24 hours. */

/** Both ends belong to the window; the texts are compared as texts. */
type TimeWindow = { min: string; max: string };

/** When a learner may come in and count as present or late. */
export type TimeWindows = { present?: TimeWindow | null; late?: TimeWindow | null };

const opensBefore = 5;
const lateFrom = 11;
const absentFrom = 20;

const minutesOf = (time: string) => {
  const [hours = 0, minutes = 0] = time.split(':').map(Number);
  return hours * 60 + minutes;
};

/** The clock time some minutes after another one; it goes on at midnight. */
export function timeAfter(time: string, minutes: number): string {
  const total = (minutesOf(time) + minutes + 1_440) % 1_440;
  return `${String(Math.floor(total / 60)).padStart(2, '0')}:${String(total % 60).padStart(2, '0')}`;
}

/** The windows of a period of which only the start is known. */
export function periodTimeWindows(start: string | null | undefined): TimeWindows | null {
  if (!start) return null;
  const at = (minutes: number) => timeAfter(start, minutes);
  return {
    present: { min: at(0), max: at(lateFrom - 1) },
    late: { min: at(lateFrom), max: at(absentFrom - 1) },
  };
}

/** When the attendance of a period can first be recorded. */
export function recordingOpensAt(start: string): string {
  return timeAfter(start, -opensBefore);
}

/** The period that runs at a time, else the next one, else the day's last. */
export function periodAt<P extends { time_end?: string | null }>(
  periods: readonly P[],
  time: string,
): P | null {
  return periods.find(({ time_end }) => time < (time_end ?? '')) ?? periods.at(-1) ?? null;
}

/** The mark of a learner who checks in some minutes after the start. */
export function checkInMark(minutesLate: number): Exclude<AttendanceMark, 'cutting_class'> {
  if (minutesLate < lateFrom) return 'present';
  return minutesLate < absentFrom ? 'late' : 'absent';
}
