/*
 * Adds and corrects the measurements of the school's work. Both ways check the body against the
 * same fields, so a correction can't bring in what a new entry would refuse; the school, the year
 * and the recorder come from the viewer, not from the body.
 */
import { insertRow, updateRow } from '../../../core/changeRow.ts';
import { upToDateBody } from '../../../core/changes.ts';
import { notFound } from '../../../core/errors.ts';
import { flag, number, oneOf, optional, readFields, text, wholeNumber } from '../../../core/fields.ts';
import { type Call, pathId } from '../../../core/request.ts';
import { measurements } from './report.ts';

const rating = wholeNumber(1, 5);
/**
 * A run takes at least one second and the rate is a percentage from 0 to 100.
 */
const fields = {
  phase: oneOf('before', 'after'),
  workflow_name: text(150),
  participant_code: optional(text(50)),
  task_completion_seconds: wholeNumber(1),
  manual_steps: wholeNumber(),
  duplicate_entries: wholeNumber(),
  inconsistency_rate: number(0, 100),
  synchronization_failures: wholeNumber(),
  traceability_success: flag,
  usability_rating: rating,
  decision_usefulness_rating: rating,
  notes: optional(text(2_000)),
};

export function addMeasurement(call: Call): { id: number } {
  const { viewer, now } = call;
  const added = insertRow(call, 'workflow_measurements', {
    ...readFields(call.body, fields),
    school_id: viewer.school_id,
    school_year_id: viewer.school_year_id,
    recorded_by: viewer.account.id,
    created_at: now.toISOString(),
  });
  return { id: added };
}

export function changeMeasurement(call: Call): { id: number } {
  // The lookup covers only the viewer's school and year, so an id from elsewhere is answered as
  // not found.
  const [stored] = measurements(call, pathId(call));
  if (!stored) throw notFound('This measurement was not found.');
  // The fields hold neither recorder nor creation time, so both stay as they were first written.
  updateRow(call, 'workflow_measurements', stored.id, readFields(upToDateBody(call, stored), fields));
  return { id: stored.id };
}
