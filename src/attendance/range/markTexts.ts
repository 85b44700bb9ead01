import { formatTimeRange } from '@/app/dates/clockText';
import { counted } from '@/app/ui/counted';
import type { RangePeriod, RangeRecord } from '../api';
import { type AttendanceMark, palcLetters } from '../marks';

export function letterOf(status: AttendanceMark | null | undefined): string {
  return (status && palcLetters[status]) || '—';
}

/** The marks of a day in one line: one letter a period, else that of the whole day. */
export function lettersOf(record: RangeRecord | undefined): string {
  const { periods = [], status } = record ?? {};
  return periods.length > 0 ? periods.map((period) => letterOf(period.status)).join(' ') : letterOf(status);
}

/** Of a whole section: a learner may lack several on one day. */
export const missingText = (unmarked: number): string => `${counted(unmarked, 'mark')} missing`;

/** The subject of a mark, with what else is known of it. */
export function periodTitle({ subject_name }: RangePeriod, more: string | null | undefined): string {
  return [subject_name || 'Scheduled period', more].filter(Boolean).join(' · ');
}

export function periodTimes({ time_start, time_end }: RangePeriod): string {
  return time_start ? formatTimeRange(time_start, time_end) : '';
}
