import { manilaTime } from '@/app/dates/clock';
import type { AttendanceMark } from './marks';

/** Both ends belong to the window; 24-hour HH:MM texts, compared as texts. */
type TimeWindow = { min: string; max: string };

/** When a learner may come in and count as present or late. */
export type TimeWindows = { present?: TimeWindow | null; late?: TimeWindow | null };

function clockText(minutes: number): string {
  const hour = Math.floor(minutes / 60) % 24;
  return `${String(hour).padStart(2, '0')}:${String(minutes % 60).padStart(2, '0')}`;
}

/** The windows of a period of which only the start is known. */
export function periodTimeWindows(start: string | null | undefined): TimeWindows | null {
  if (!start) return null;
  const [hours = 0, minutes = 0] = start.split(':').map(Number);
  const after = (offset: number) => clockText(hours * 60 + minutes + offset);
  return { present: { min: after(0), max: after(10) }, late: { min: after(11), max: after(19) } };
}

/** When the attendance of a period can first be recorded: five minutes before it starts. */
export function recordingOpensAt(start: string): string {
  const [hours = 0, minutes = 0] = start.split(':').map(Number);
  return clockText((hours * 60 + minutes + 1435) % 1440);
}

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
