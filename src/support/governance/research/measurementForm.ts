import type { Draft } from '@/app/http/recordsAt';
import type { ResearchMeasurement } from './records';

const numbers = [
  'task_completion_seconds',
  'manual_steps',
  'duplicate_entries',
  'inconsistency_rate',
  'synchronization_failures',
  'usability_rating',
  'decision_usefulness_rating',
] as const;

/** Without an id, the measurement is new. */
export type MeasurementForm = Draft<Omit<ResearchMeasurement, 'id' | 'recorder'>> & { id?: number };

/** What was measured has no usual value: it must be filled in. */
export const evaluationFormDefaults: MeasurementForm = {
  phase: 'before',
  workflow_name: '',
  participant_code: '',
  task_completion_seconds: '',
  manual_steps: '',
  duplicate_entries: 0,
  inconsistency_rate: 0,
  synchronization_failures: 0,
  traceability_success: false,
  usability_rating: 3,
  decision_usefulness_rating: 3,
  notes: '',
};

/** Numbers leave the form as numbers; one that was emptied stays empty, as a 0 would count in the averages. */
export function measurementBody(form: Draft<MeasurementForm>) {
  const typed = numbers.map((name) => [name, form[name] === '' ? null : Number(form[name])]);
  return { ...form, ...Object.fromEntries(typed) };
}
