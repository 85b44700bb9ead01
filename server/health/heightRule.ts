import { dateLabel } from '../../src/app/dates/calendarDates.ts';
import type { Database } from '../core/database.ts';
import { daysBetween } from '../core/dates.ts';

export type Measured = {
  learner: number;
  measurement_date: string;
  height_cm: number;
  weight_kg: number;
  except: number | null;
};

export type Doubt = { field: 'height_cm' | 'weight_kg'; problem: string };

/** As much as two measurements of one person differ with an ordinary tape. */
const tape = 2;
/** More than anyone grows in a year. */
const mostGrowth = 15;
/** How many times as much or as little someone may weigh soon after, and what a year adds to that. */
const mostChange = 1.4;
const mostChangeInYear = 0.4;
const heights = [100, 215] as const;
const bodyMass = [9, 70] as const;

/**
 * What speaks against a measurement, beside the approved heights before and after it: learners don't shrink, and none
 * shoots up by a head in a month. Only the nearest count, so that a correction is a new beginning.
 */
export function doubtsAbout(db: Database, measured: Measured): Doubt[] {
  const problem = heightProblem(db, measured);
  if (!problem) return weightDoubts(db, measured);
  // One reason overrides both, so both are told at once.
  return [{ field: 'height_cm', problem }, ...doubtsOf(changeProblem(db, measured))];
}

/** For a height that is known already. */
export const weightDoubts = (db: Database, measured: Measured): Doubt[] =>
  doubtsOf(massProblem(measured) ?? changeProblem(db, measured));

const doubtsOf = (problem: string | null): Doubt[] => (problem ? [{ field: 'weight_kg', problem }] : []);

function massProblem({ height_cm, weight_kg }: Measured): string | null {
  const index = weight_kg / (height_cm / 100) ** 2;
  if (index >= bodyMass[0] && index <= bodyMass[1]) return null;
  return `Nobody of ${height_cm} cm weighs ${weight_kg} kg. Check both, and measure again.`;
}

function changeProblem(db: Database, measured: Measured): string | null {
  const { measurement_date, weight_kg } = measured;
  const other = [nearest(db, measured, '<='), nearest(db, measured, '>')].find((one) => {
    if (!one) return false;
    const years = Math.abs(daysBetween(one.measurement_date, measurement_date)) / 365;
    const [less = 0, more = 0] = [weight_kg, one.weight_kg].sort((a, b) => a - b);
    return more / less > mostChange + mostChangeInYear * years;
  });
  if (!other) return null;
  return `The learner had ${other.weight_kg} kg on ${dateLabel(other.measurement_date)}. If that was wrong, correct it there; else check this one, in kilograms.`;
}

/** Rounded, as 128.3 less 126.3 is a little more than 2 to a computer. */
const isLower = (height: number, other: number) => Math.round((other - height) * 100) > tape * 100;

const nearest = (db: Database, { learner, measurement_date, except }: Measured, side: '<=' | '>') =>
  db.get<Pick<Measured, 'measurement_date' | 'height_cm' | 'weight_kg'>>(
    `SELECT measurement_date, height_cm, weight_kg FROM health_measurements
     WHERE learner_id = ? AND review_status = 'approved' AND id IS NOT ? AND measurement_date ${side} ?
     ORDER BY measurement_date ${side === '>' ? 'ASC' : 'DESC'}, id DESC LIMIT 1`,
    [learner, except, measurement_date],
  );

function heightProblem(db: Database, measured: Measured): string | null {
  const { measurement_date, height_cm } = measured;
  if (height_cm < heights[0] || height_cm > heights[1]) {
    return `${height_cm} cm is hardly anyone’s height at school. Measure again.`;
  }
  const [before, after] = [nearest(db, measured, '<='), nearest(db, measured, '>')];
  const most = (one: string, other: string) => 2 * tape + (mostGrowth * daysBetween(one, other)) / 365;
  const isSameDay = before?.measurement_date === measurement_date;
  if (isSameDay && (isLower(height_cm, before.height_cm) || isLower(before.height_cm, height_cm))) {
    return `Another measurement of this day says ${before.height_cm} cm. If that one is wrong, correct it; else measure again, and look whose record this is.`;
  }
  if (before && !isSameDay && isLower(height_cm, before.height_cm)) {
    return `The learner was already taller on ${dateLabel(before.measurement_date)}. Measure again.`;
  }
  if (after && isLower(after.height_cm, height_cm)) {
    return `The learner was still smaller on ${dateLabel(after.measurement_date)}. Check the date and height.`;
  }
  if (before && height_cm - before.height_cm > most(before.measurement_date, measurement_date)) {
    return `The learner had ${before.height_cm} cm on ${dateLabel(before.measurement_date)}. Nobody grows that fast. Measure again.`;
  }
  if (after && after.height_cm - height_cm > most(measurement_date, after.measurement_date)) {
    return `The learner had ${after.height_cm} cm on ${dateLabel(after.measurement_date)}. Nobody grows that fast. Check the date and height.`;
  }
  return null;
}
