import { shortMonthLabel } from '@/app/dates/calendarDates';

/** A month (YYYY-MM) with the learners registered at its end and its attendance in percent. */
export type YearPoint = { month: string; registered?: number | null; attendance?: number | null };

const format = new Intl.NumberFormat('en-PH', { maximumFractionDigits: 1 });

/** 1234.56 as 1,234.6 */
export const trendNumber = (value: number | null | undefined) => format.format(value || 0);

export const trendMonth = (month: string) => shortMonthLabel(`${month}-01`);

function describeChange(change: number, unit: string): string {
  if (change === 0) return 'was unchanged';
  return `${change > 0 ? 'rose' : 'fell'} by ${trendNumber(Math.abs(change))} ${unit}`;
}

/** By how much the values rise from one to the next, by least squares. */
function slopeOf(values: readonly number[]): number {
  const middle = (values.length - 1) / 2;
  const mean = values.reduce((sum, value) => sum + value, 0) / values.length;
  let shared = 0;
  let spread = 0;
  for (const [index, value] of values.entries()) {
    shared += (index - middle) * (value - mean);
    spread += (index - middle) ** 2;
  }
  return spread === 0 ? 0 : shared / spread;
}

/** Sums up the months in words: the change from the first to the last, and the trend of the attendance. */
export function describeYearTrend(points: readonly YearPoint[]): string {
  const first = points[0];
  const last = points.at(-1);
  if (!first || !last || points.length < 2) {
    return 'A comparison will appear when at least two school-year months have report data.';
  }
  const registered = describeChange((last.registered || 0) - (first.registered || 0), 'learners');
  const attendance = describeChange((last.attendance || 0) - (first.attendance || 0), 'percentage points');
  const slope = slopeOf(points.map((point) => point.attendance || 0));
  const direction = slope > 0 ? 'up' : slope < 0 ? 'down' : 'unchanged';
  return [
    `From ${trendMonth(first.month)} to ${trendMonth(last.month)}, registered learners ${registered}, while attendance ${attendance}.`,
    `A linear trend model estimates ${trendNumber(Math.abs(slope))} attendance percentage points ${direction} per reported month.`,
    'This describes recorded reports; it does not predict future attendance.',
  ].join(' ');
}
