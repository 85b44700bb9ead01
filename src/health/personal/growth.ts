import { approvedOf, type HealthMeasurement } from '../records';

type Measured = Pick<HealthMeasurement, 'height_cm' | 'measurement_date' | 'review_status'>;

/** Less than this is how one stood, not growth. */
const noticeable = 0.5;

/** How much taller the learner has become in the school year; null while there is nothing to tell. */
export function growthOf(history: readonly Measured[]): { centimetres: number; since: string } | null {
  const approved = approvedOf([...history]);
  const [first] = approved;
  const last = approved.at(-1);
  if (!first || !last) return null;
  const centimetres = Math.round((last.height_cm - first.height_cm) * 10) / 10;
  return centimetres >= noticeable ? { centimetres, since: first.measurement_date } : null;
}
