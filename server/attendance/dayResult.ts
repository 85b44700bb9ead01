import type { PeriodCounts } from '../../src/attendance/api.ts';
import type { Sf2DayStatus } from '../../src/forms/dayStatusTexts.ts';
import { sessionAt } from '../scheduling/calendar.ts';
import type { Moment } from './periodClock.ts';
import type { MarkStatus, PeriodRecord } from './sectionAttendance.ts';

export type DayStatus = Sf2DayStatus;

type MarkedPeriod = { time_start: string; status: MarkStatus | null };

/** What a learner's day comes to by the rules of School Form 2: 1, 0.5 or 0 days of absence. */
export function dayStatus(periods: MarkedPeriod[]): DayStatus {
  const sessions = [
    periods.filter(({ time_start }) => sessionAt(time_start) === 'morning'),
    periods.filter(({ time_start }) => sessionAt(time_start) === 'afternoon'),
  ];
  const [morning = false, afternoon = false] = sessions.map(isAbsentSession);
  // The periods of an absent session have been counted with it.
  const remaining = sessions
    .filter((session) => !isAbsentSession(session))
    .flat()
    .filter(isAffected).length;
  if ((morning && afternoon) || remaining >= 3) return 'absent';
  if (morning) return 'half_day_absent_morning';
  if (afternoon) return 'half_day_absent_afternoon';
  const has = (status: MarkStatus) => periods.some((period) => period.status === status);
  if (has('cutting_class')) return 'cutting_class';
  return has('late') ? 'late' : 'present';
}

export function absenceOf(status: DayStatus): number {
  if (status === 'absent') return 1;
  return status.startsWith('half_day') ? 0.5 : 0;
}

/** Whether a learner missed all that was held. On a day with classes in one half only, that is half a day in the sums. */
export function missedAll(
  status: DayStatus | null | undefined,
  periods: Omit<MarkedRecord['period'], 'id'>[],
): boolean {
  if (!status?.startsWith('half_day')) return status === 'absent';
  const missed = status === 'half_day_absent_morning' ? 'morning' : 'afternoon';
  return periods.every(
    ({ closed, is_due, time_start }) => closed || !is_due || sessionAt(time_start) === missed,
  );
}

/** All of 1 or 2 periods, 2 of 3, 3 of 4 and, of more, three quarters: the rule that the form prints. */
function isAbsentSession(periods: MarkedPeriod[]): boolean {
  const needed = periods.length === 3 ? 2 : Math.ceil(periods.length * (periods.length > 3 ? 0.75 : 1));
  return periods.length > 0 && periods.filter(isAffected).length >= needed;
}

function isAffected({ status }: MarkedPeriod): boolean {
  return status !== null && status !== 'present';
}

/** As much of a period and its mark as the result of a day depends on. */
export type MarkedRecord = Pick<PeriodRecord, 'stale'> & {
  period: Pick<PeriodRecord['period'], 'id' | 'time_start' | 'closed' | 'is_due'>;
  mark: { status: MarkStatus } | null;
};

/**
 * Those of a day's records that count. For a learner without a mark in any period one mark stands for the whole day: it
 * was made while the class had no program.
 */
export function countedRecords<Record extends MarkedRecord>(records: Record[]): Record[] {
  const counting = records.filter(({ period, stale }) => !period.closed && !stale);
  const wholeDay = counting.find(({ period }) => period.id === 0);
  return wholeDay ? [wholeDay] : counting.filter(({ period, mark }) => mark || period.is_due);
}

/** The result of a day's records; null when nothing was marked in a period that counts. */
export function resultOf(records: MarkedRecord[]): DayStatus | null {
  const scheduled = countedRecords(records);
  if (scheduled[0]?.period.id === 0) return scheduled[0].mark?.status ?? null;
  if (!scheduled.some(({ mark }) => mark)) return null;
  return dayStatus(
    scheduled.map(({ period, mark }) => ({ time_start: period.time_start, status: mark?.status ?? null })),
  );
}

export function markCounts(records: PeriodRecord[]): Record<MarkStatus, number> {
  const counts = { present: 0, absent: 0, late: 0, cutting_class: 0 };
  for (const { mark } of records) if (mark) counts[mark.status] += 1;
  return counts;
}

/** How many periods of a day are over, count and have no mark. */
export function unmarkedCount(records: PeriodRecord[], date: string, now: Moment): number {
  const isOver = (end: string) => date < now.date || (date === now.date && end <= now.time);
  return countedRecords(records).filter(({ mark, period }) => !mark && isOver(period.time_end)).length;
}

export function sumOfCounts(counts: PeriodCounts[]): PeriodCounts {
  const sum = { present: 0, absent: 0, late: 0, cutting_class: 0, unmarked: 0 };
  for (const found of counts) {
    for (const name of Object.keys(sum) as (keyof PeriodCounts)[]) sum[name] += found[name];
  }
  return sum;
}

/** A share in percent with one decimal; 0 of nothing. */
export function percentage(part: number, whole: number): number {
  return whole > 0 ? Math.round((part / whole) * 1_000) / 10 : 0;
}
