import { manilaDate } from '@/app/dates/clock';
import type { MeasurementStart } from '../HealthMeasurementDialog';
import type { HealthLearner, TermWindow } from '../records';

/** Where a new measurement of the learner begins. */
export const newMeasurement = ({
  id,
  section_id,
}: Pick<HealthLearner, 'id' | 'section_id'>): MeasurementStart => ({
  student_id: id,
  section_id,
  measurement_date: manilaDate(),
});

/** The latest measurement, or a new one for who has none. */
export const latestMeasurement = (
  learner: Pick<HealthLearner, 'id' | 'section_id' | 'health'>,
): MeasurementStart =>
  learner.health
    ? { ...learner.health, student_id: learner.id, section_id: learner.section_id }
    : newMeasurement(learner);

export const isMeasuredToday = ({ health }: Pick<HealthLearner, 'health'>): boolean =>
  health?.measurement_date === manilaDate();

/** Whether today lies in the chosen school year. */
export function takesMeasurements(terms: readonly TermWindow[]): boolean {
  const today = manilaDate();
  return (
    terms.some(({ start_date }) => start_date <= today) && terms.some(({ end_date }) => end_date >= today)
  );
}
