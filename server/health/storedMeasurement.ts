import { dateLabel } from '../../src/app/dates/calendarDates.ts';
import { nameLearner } from '../core/audit.ts';
import { insertRow, updateRow } from '../core/changeRow.ts';
import type { SqlValue } from '../core/database.ts';
import { forbidden, notFound } from '../core/errors.ts';
import { type Call, pathId } from '../core/request.ts';
import { keepsHealthOf, requireHealthOf } from './access.ts';
import { type MeasurementRow, selectMeasurements } from './measurements.ts';

type Known = {
  stored: MeasurementRow;
  /** The request as one about the measurement's school year. */
  ofYear: Call;
  /** Whether the viewer writes this learner's record, beyond what learners send themselves. */
  isKept: boolean;
};

/** A measurement that this viewer may know of. */
export function requireMeasurement(call: Call): Known {
  const stored = storedMeasurement(call, pathId(call));
  const ofYear = { ...call, viewer: { ...call.viewer, school_year_id: stored.school_year_id } };
  const isKept = keepsHealthOf(ofYear, requireHealthOf(ofYear, stored.student_id));
  nameMeasurement(call, stored);
  return { stored, ofYear, isKept };
}

/** One that this viewer answers for: a nurse's own child elsewhere is another school's to review. */
export function requireKeptMeasurement(call: Call): MeasurementRow {
  const { stored, isKept } = requireMeasurement(call);
  if (!isKept) throw forbidden();
  return stored;
}

export function storedMeasurement({ db }: Call, id: number): MeasurementRow {
  const stored = db.get<MeasurementRow>(`${selectMeasurements} WHERE m.id = ?`, [id]);
  if (!stored) throw notFound('This measurement was not found.');
  return stored;
}

/** Where a measurement that waits is reviewed. */
export const reviewPath = (learner: number, id: number | '') => `/health?student=${learner}&review=${id}`;

/** What was reviewed, replaced or deleted no longer waits for a nurse. */
export function settleReviews({ db, now }: Call, learner: number): void {
  db.run(
    `UPDATE notifications SET read_at = :now
     WHERE read_at IS NULL AND path BETWEEN :path AND :path || '~' AND path NOT IN (
       SELECT :path || id FROM health_measurements WHERE learner_id = :learner AND review_status = 'pending')`,
    { now: now.toISOString(), learner, path: reviewPath(learner, '') },
  );
}

type Named = Pick<MeasurementRow, 'student_id' | 'measurement_date'>;

/** Who reads the log may not know the result. */
export function nameMeasurement({ event }: Call, { student_id, measurement_date }: Named): void {
  nameLearner(event, [student_id]);
  event.details = `Measurement of ${dateLabel(measurement_date)}`;
}

export function insertMeasurement(call: Call, learner: number, values: Record<string, SqlValue>): number {
  const { viewer } = call;
  const row: Record<string, SqlValue> = {
    ...values,
    learner_id: learner,
    school_year_id: viewer.school_year_id,
    recorded_by: viewer.account.id,
  };
  return insertRow(call, 'health_measurements', row);
}

export function updateMeasurement(call: Call, id: number, values: Record<string, SqlValue>): number {
  updateRow(call, 'health_measurements', id, values);
  return id;
}
