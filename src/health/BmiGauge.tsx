import type { HealthMeasurement } from './api';

type Props = { record?: HealthMeasurement; records?: HealthMeasurement[] };

/** The BMI-for-age dial. Shows nothing until measurements come with the limits of their categories. */
export function BmiGauge(_props: Props) {
  return null;
}
