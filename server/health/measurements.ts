/*
 * Reads measurements from the database and gives them the form that the pages get. Rows come out
 * of `selectMeasurements` with the birthdate, pass through `presented`, which screens them and
 * drops what readers may not know, and `evidenceOf` then sums up a finished history.
 */
import { dateLabel } from '../../src/app/dates/calendarDates.ts';
import { approvedOf, type HealthMeasurement, type ScreeningEvidence } from '../../src/health/records.ts';
import type { Database } from '../core/database.ts';
import { assess, referenceName, resultOf } from './assessment.ts';

/**
 * How many changes to an approved measurement a learner may send before the count is reset.
 */
const selfEdits = 3;

/** As stored. The birthdate is for the screening alone: many who read the result may not know it. */
export type MeasurementRow = Omit<
  HealthMeasurement,
  'bmi' | 'bmi_category' | 'bmi_assessment' | 'height_override'
> & { height_override: number; birthdate: string; school_year_id: number };

/**
 * The outer query names its columns from this list, so that other columns which `m.*` brings
 * along, such as `self_edits_used`, stay behind.
 */
export const measurementColumns = [
  ...(['id', 'student_id', 'section_id', 'school_year_id', 'term', 'sex', 'birthdate'] as const),
  ...(['measurement_date', 'height_cm', 'weight_kg', 'height_remark', 'weight_remark'] as const),
  ...(['blood_pressure', 'vision_left', 'vision_right', 'remarks', 'height_override'] as const),
  ...([
    'height_override_reason',
    'review_status',
    'review_notes',
    'revises',
    'self_edits_remaining',
  ] as const),
];

/**
 * With 2 changes used, 1 remains; more than 3 used still gives 0. A row that revises another has
 * none of its own. The section is that of the measurement's school year, not of today.
 */
export const selectMeasurements = `SELECT m.*, m.learner_id AS student_id, l.sex, l.birthdate, e.section_id,
    iif(m.revises IS NULL, max(0, ${selfEdits} - m.self_edits_used), 0) AS self_edits_remaining
  FROM health_measurements m JOIN learners l ON l.id = m.learner_id
  JOIN class_places e ON e.learner_id = m.learner_id AND e.school_year_id = m.school_year_id`;

/** The measurements of a learner's school year, oldest first. */
export function historyOf(db: Database, learner: number, schoolYear: number): HealthMeasurement[] {
  const rows = db.all<MeasurementRow>(
    `SELECT ${measurementColumns.join(', ')} FROM (${selectMeasurements}
       WHERE m.learner_id = ? AND m.school_year_id = ?) ORDER BY measurement_date, id`,
    [learner, schoolYear],
  );
  return rows.map((row) => presented(row, assess));
}

export const forList = (row: MeasurementRow): HealthMeasurement => presented(row, resultOf);

function presented(row: MeasurementRow, screening: typeof resultOf): HealthMeasurement {
  // The birthdate and school year are taken out of the record, but the screening below still gets
  // the whole row.
  const { birthdate, school_year_id, height_override, ...record } = row;
  return { ...record, height_override: Boolean(height_override), ...screening(row) };
}

export function evidenceOf(history: HealthMeasurement[]): ScreeningEvidence {
  const approved = approvedOf(history);
  // Relies on a history sorted oldest first. With a single approved measurement `before` is
  // undefined, and there is no comparison.
  const [before, latest] = [approved.at(-2), approved.at(-1)];
  const waiting = history.filter(({ review_status }) => review_status === 'pending');
  // A category that turns into null, or comes from it, counts as a change too.
  const hasChanged = before && latest && before.bmi_category !== latest.bmi_category;
  return {
    latest: latest ? { date: latest.measurement_date, category: latest.bmi_category } : null,
    comparison: hasChanged
      ? { previous_category: before.bmi_category, previous_date: before.measurement_date }
      : null,
    review_flags: waiting.map(
      ({ measurement_date }) =>
        `The measurement of ${dateLabel(measurement_date)} waits for the clinic’s review.`,
    ),
    model_status: modelStatus,
  };
}

export const modelStatus = `Approved measurements, by the ${referenceName}`;
