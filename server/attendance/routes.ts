/*
 * Merges the route tables of the attendance modules into one object, keyed by method and path; the
 * spreads apply in order, so a key that stood in two tables would be answered by the later one.
 */
import type { Routes } from '../core/api.ts';
import { beadleRoutes } from './beadles.ts';
import { boundaryRoutes } from './boundary.ts';
import { cameraTestRoutes } from './cameraTest.ts';
import { rosterRoutes } from './dailyRoster.ts';
import { historyRoutes } from './learnerHistory.ts';
import { optionsRoutes } from './options.ts';
import { rangeRoutes } from './rangeView.ts';
import { reviewRoutes } from './requestReview.ts';
import { savingRoutes } from './saveAttendance.ts';
import { selfAttendanceRoutes } from './selfAttendance.ts';

export const attendanceRoutes: Routes = {
  ...optionsRoutes,
  ...rosterRoutes,
  ...savingRoutes,
  ...rangeRoutes,
  ...historyRoutes,
  ...selfAttendanceRoutes,
  ...reviewRoutes,
  ...boundaryRoutes,
  ...beadleRoutes,
  ...cameraTestRoutes,
};
