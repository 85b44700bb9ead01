import { manilaTime } from '@/app/dates/clock';
import type { AttendanceMark } from './marks';
import type { TimeWindows } from './periodTimes';

export { periodAt, periodTimeWindows, recordingOpensAt, type TimeWindows } from './periodTimes';

/** The time-in to fill in when a mark is chosen: what stands there if it fits, else now, else the earliest. */
export function defaultTimeIn(
  row: { time_in?: string | null },
  mark: AttendanceMark,
  windows: TimeWindows | null | undefined,
): string {
  if (mark !== 'present' && mark !== 'late') return '';
  const known = row.time_in ?? '';
  const current = manilaTime();
  const window = windows?.[mark];
  if (!window) return known || current;
  const fits = (time: string) => time >= window.min && time <= window.max;
  return [known, current].find(fits) ?? window.min;
}
