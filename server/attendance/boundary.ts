import type { Routes } from '../core/api.ts';
import type { Database } from '../core/database.ts';
import { invalid } from '../core/errors.ts';
import { flag, isRecord, number, readFields, wholeNumber } from '../core/fields.ts';
import { type Call, requireCapability } from '../core/request.ts';
import { type Boundary, locationProblem } from './geofence.ts';

export const boundaryRoutes: Routes = {
  'GET /tavrel/attendance/geofence': readBoundary,
  'PUT /tavrel/attendance/geofence': saveBoundary,
};

type SchoolBoundary = Boundary & { enabled: boolean; camera_test_mode: boolean; school_name: string };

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
  return {
    radius_meters: boundary?.radius_meters ?? null,
    max_accuracy_meters: boundary?.max_accuracy_meters ?? null,
    school_name: boundary?.school_name ?? null,
  };
}

/** Refuses a write from a learner's device unless the position sent with it lies at school. */
export function requireLocation({ db, viewer, body }: Call): void {
  const boundary = boundaryOf(db, viewer.school_id);
  if (!boundary?.enabled) return;
  if (!isRecord(body.location)) {
    throw invalid({ location: ['Your location is needed to record attendance.'] });
  }
  const fix = readFields(body.location, {
    latitude: number(-90, 90),
    longitude: number(-180, 180),
    accuracy_meters: number(),
  });
  const problem = locationProblem(fix, boundary);
  if (problem) throw invalid({ location: [problem] });
}

function readBoundary({ db, viewer }: Call) {
  requireCapability(viewer, 'governance.manage');
  return { ...boundaryOf(db, viewer.school_id), can_manage: true };
}

function saveBoundary(call: Call) {
  requireCapability(call.viewer, 'governance.manage');
  const values = readFields(call.body, {
    enabled: flag,
    latitude: number(-90, 90),
    longitude: number(-180, 180),
    radius_meters: wholeNumber(50, 2_000),
    max_accuracy_meters: wholeNumber(10, 500),
  });
  // One of the two editors has no control for the test mode and doesn't send it.
  const stored = boundaryOf(call.db, call.viewer.school_id);
  const camera_test_mode =
    'camera_test_mode' in call.body ? Boolean(call.body.camera_test_mode) : Boolean(stored?.camera_test_mode);
  call.db.run(
    `INSERT OR REPLACE INTO school_boundaries
       (school_id, enabled, camera_test_mode, latitude, longitude, radius_meters, max_accuracy_meters)
     VALUES (:school_id, :enabled, :camera_test_mode, :latitude, :longitude, :radius_meters, :max_accuracy_meters)`,
    { ...values, camera_test_mode, school_id: call.viewer.school_id },
  );
  return readBoundary(call);
}
