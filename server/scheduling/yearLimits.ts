import { dateLabel } from '../../src/app/dates/calendarDates.ts';
import type { Database } from '../core/database.ts';
import { addDays } from '../core/dates.ts';
import { invalid } from '../core/errors.ts';
import { type Check, date } from '../core/fields.ts';

export type Span = { start: string; end: string };

/** The first and the last day of a school year. */
export function yearSpan(db: Database, schoolYearId: number): Span {
  const year = db.get<Span>('SELECT start_date AS start, end_date AS end FROM school_years WHERE id = ?', [
    schoolYearId,
  ]);
  if (!year) throw new Error(`No school year ${schoolYearId}.`);
  return year;
}

/**
 * Refuses what a request names outside the school year, since the server goes through the days one by one. A span that
 * holds `today` passes: pages open with it, also during the holidays.
 */
export function requireInYear(year: Span, field: string, { start, end }: Span, today = ''): void {
  if (start <= today && today <= end) return;
  if (end < year.start || start > year.end) {
    throw invalid({
      [field]: [`Choose a date of this school year, ${dateLabel(year.start)} to ${dateLabel(year.end)}.`],
    });
  }
}

/** A month as YYYY-MM. */
export const month: Check<string> = (value) => {
  const first = typeof value === 'string' && value.length === 7 ? date(`${value}-01`) : null;
  return first && 'value' in first
    ? { value: first.value.slice(0, 7) }
    : { problem: 'must be given as YYYY-MM' };
};

export function requireMonthInYear(year: Span, name: string, today = ''): void {
  requireInYear(year, 'month', daysOfMonth(name), today);
}

export function daysOfMonth(name: string): Span {
  const start = `${name}-01`;
  return { start, end: addDays(`${addDays(start, 31).slice(0, 7)}-01`, -1) };
}
