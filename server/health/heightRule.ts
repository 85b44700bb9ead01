import { dateLabel } from '../../src/app/dates/calendarDates.ts';
import type { Database } from '../core/database.ts';

type Height = { learner: number; measurement_date: string; height_cm: number; except: number | null };

/**
 * What is wrong with a height, beside the approved ones before and after it: learners don't shrink. Only the nearest
 * count, so that a correction is a new beginning.
 */
export function heightProblem(db: Database, { learner, measurement_date, height_cm, except }: Height) {
  const nearest = (side: '<' | '>') =>
    db.get<{ measurement_date: string; height_cm: number }>(
      `SELECT measurement_date, height_cm FROM health_measurements
       WHERE learner_id = ? AND review_status = 'approved' AND id IS NOT ? AND measurement_date ${side} ?
       ORDER BY measurement_date ${side === '<' ? 'DESC' : 'ASC'}, id DESC LIMIT 1`,
      [learner, except, measurement_date],
    );
  const [before, after] = [nearest('<'), nearest('>')];
  if (before && before.height_cm > height_cm) {
    return `The learner was already taller on ${dateLabel(before.measurement_date)}. Measure again.`;
  }
  if (after && after.height_cm < height_cm) {
    return `The learner was still smaller on ${dateLabel(after.measurement_date)}. Check the date and height.`;
  }
  return null;
}
