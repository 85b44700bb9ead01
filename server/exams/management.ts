/*
 * Saves whether an examination must be taken at school and within which radius. The right to
 * manage it is checked first; then the current values go to `upToDateBody` with the call, and the
 * new rule is read from the body it returns.
 */
import { boundaryOf } from '../attendance/boundary.ts';
import { upToDateBody } from '../core/changes.ts';
import { invalid } from '../core/errors.ts';
import { flag, readFields, wholeNumber } from '../core/fields.ts';
import type { Call } from '../core/request.ts';
import { requireManagedExam } from './reach.ts';

/** Where an examination is taken. */
export function saveManagement(call: Call): null {
  const exam = requireManagedExam(call);
  const boundary = boundaryOf(call.db, call.viewer.school_id);
  const body = upToDateBody(call, {
    requires_school_location: Boolean(exam.requires_school_location),
    // As the list shows it: an examination without one of its own has the school's.
    location_radius_meters: exam.location_radius_meters ?? boundary?.radius_meters ?? null,
  });
  const rule = readFields(body, {
    requires_school_location: flag,
    location_radius_meters: wholeNumber(50, 2_000),
  });
  // Only switching the rule on needs the geofence. A school without a boundary can still save it
  // switched off.
  if (rule.requires_school_location && !boundary?.enabled) {
    throw invalid({
      requires_school_location: ['Switch on the school geofence in Camera & Geofencing first.'],
    });
  }
  // A radius written here becomes the examination's own, which ends the fallback to the school's
  // radius above.
  call.db.run(
    'UPDATE exams SET requires_school_location = :requires_school_location, location_radius_meters = :location_radius_meters WHERE id = :id',
    { ...rule, id: exam.id },
  );
  return null;
}
