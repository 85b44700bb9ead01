/*
 * Keeps the school's boundary and judges whether a device is inside it. Reading, saving and
 * judging go through one lookup, which gives null for a school without a boundary. Other modules
 * call requireLocation before they write something that is done at school only; it returns
 * silently or throws. Saving merges the form with the stored state, notes which fields changed and
 * answers with what was then stored.
 */
import type { GeofencePolicy } from '../../src/attendance/api.ts';
import { checkGeofence, distanceText } from '../../src/attendance/geofence.ts';
import type { Routes } from '../core/api.ts';
import { staffKeepers } from '../core/callers.ts';
import { changedNames, fieldWords, upToDateBody } from '../core/changes.ts';
import type { Database } from '../core/database.ts';
import { invalid } from '../core/errors.ts';
import { flag, isRecord, number, readFields, wholeNumber } from '../core/fields.ts';
import type { Call } from '../core/request.ts';

export const boundaryRoutes: Routes = {
  'GET /tavrel/attendance/geofence': staffKeepers(readBoundary),
  'PUT /tavrel/attendance/geofence': staffKeepers(saveBoundary),
};

/**
 * Required, as a stored boundary has all its fields; the routes answer with the Partial type
 * because a school may have none.
 */
type SchoolBoundary = Required<GeofencePolicy> & { school_name: string };

/**
 * The two switches come from the database as numbers and become booleans here, so that callers and
 * comparisons with a submitted form see one type.
 */
export function boundaryOf(db: Database, schoolId: number): SchoolBoundary | null {
  const row = db.get<SchoolBoundary>(
    `SELECT b.enabled, b.camera_test_mode, b.latitude, b.longitude, b.radius_meters, b.max_accuracy_meters,
       s.name AS school_name
     FROM school_boundaries b JOIN schools s ON s.id = b.school_id WHERE b.school_id = ?`,
    [schoolId],
  );
  return row
    ? { ...row, enabled: Boolean(row.enabled), camera_test_mode: Boolean(row.camera_test_mode) }
    : null;
}

/** What everyone may know of the boundary: how near one must be, not where its centre lies. */
export function boundarySummary(boundary: SchoolBoundary | null) {
  // Without a boundary the fields are still there, each as null.
  return {
    radius_meters: boundary?.radius_meters ?? null,
    max_accuracy_meters: boundary?.max_accuracy_meters ?? null,
    school_name: boundary?.school_name ?? null,
  };
}

type LocationFix = { latitude: number; longitude: number; accuracy_meters: number };

/** What is done at school only, as refusals name it. */
const works = {
  attendance: ['record attendance', 'Attendance is taken'],
  borrowing: ['borrow, lend and return', 'Borrowing and returns are recorded'],
  exam: ['open this examination', 'This examination is taken'],
} as const;

/** Refuses a write from a device unless the position sent with it lies at school, or within another radius around it. */
export function requireLocation(
  { db, viewer, body }: Call,
  work: keyof typeof works = 'attendance',
  radius?: number | null,
): void {
  // The first text completes "Your location is needed to …", the second begins the sentence that
  // ends in "within … m."
  const [purpose, rule] = works[work];
  const stored = boundaryOf(db, viewer.school_id);
  // With no boundary, or one switched off, the write goes through even when no position was sent.
  if (!stored?.enabled) return;
  // A given radius replaces the stored one for this check only; null and undefined leave it. With
  // 500 stored, 80 asks for 80 m and null for 500 m. The accuracy limit stays the stored one.
  const boundary = { ...stored, radius_meters: radius ?? stored.radius_meters };
  if (!isRecord(body.location)) {
    throw invalid({ location: [`Your location is needed to ${purpose}.`] }, 'not_at_school');
  }
  const fix = readFields(body.location, {
    latitude: number(-90, 90),
    longitude: number(-180, 180),
    accuracy_meters: number(),
  });
  const problem = locationProblem(fix, boundary, rule);
  if (problem) throw invalid({ location: [problem] }, 'not_at_school');
}

/** Why a position doesn't prove that its device is at school; null when it does. */
function locationProblem(fix: LocationFix, boundary: SchoolBoundary, rule: string): string | null {
  // An inaccurate fix is answered with its accuracy, not a distance, which would mean little. A
  // fix accurate to 80.4 m under a limit of 50 gives "accurate to 80 m only; 50 m or better is
  // needed".
  const { ready, accurate, distanceMeters } = checkGeofence(fix, boundary);
  if (ready) return null;
  return accurate
    ? `You are ${distanceText(distanceMeters ?? 0)} from the school. ${rule} within ${boundary.radius_meters} m.`
    : `Your location is accurate to ${Math.round(fix.accuracy_meters)} m only; ${boundary.max_accuracy_meters} m or better is needed. Move outdoors or near a window, then retry.`;
}

function readBoundary({ db, viewer }: Call): Partial<GeofencePolicy> {
  // Spreading null gives an empty object, so a school without a boundary gets {} and not an error.
  return { ...boundaryOf(db, viewer.school_id) };
}

function saveBoundary(call: Call): Partial<GeofencePolicy> {
  // Read before the write, as three steps need the former state: the check for outdated values,
  // the test mode when it isn't sent, and the names of the changed fields.
  const stored = boundaryOf(call.db, call.viewer.school_id);
  const body = upToDateBody(call, { ...stored });
  const values = readFields(body, {
    enabled: flag,
    latitude: number(-90, 90),
    longitude: number(-180, 180),
    radius_meters: wholeNumber(50, 2_000),
    max_accuracy_meters: wholeNumber(10, 500),
  });
  // One of the two editors has no control for the test mode and doesn't send it.
  const camera_test_mode = Boolean({ ...stored, ...body }.camera_test_mode);
  call.event.details = fieldWords(changedNames({ ...stored }, { ...values, camera_test_mode }));
  // REPLACE removes a conflicting row and inserts a new one, so a column left out of this list
  // would fall back to its default instead of keeping its value.
  call.db.run(
    `INSERT OR REPLACE INTO school_boundaries
       (school_id, enabled, camera_test_mode, latitude, longitude, radius_meters, max_accuracy_meters)
     VALUES (:school_id, :enabled, :camera_test_mode, :latitude, :longitude, :radius_meters, :max_accuracy_meters)`,
    { ...values, camera_test_mode, school_id: call.viewer.school_id },
  );
  // Read again after the write, so that the client gets the stored state in the same form as from
  // the GET route.
  return readBoundary(call);
}
