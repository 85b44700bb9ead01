/*
 * Joins the routes of the home area into one table and answers the dashboard request itself. That
 * answer depends on the viewer's mode: students and families each have their own dashboard, and
 * staff get the one with optional parts.
 */
import type { DashboardData } from '../../src/home/dashboard/records.ts';
import type { Routes } from '../core/api.ts';
import { everyone } from '../core/callers.ts';
import { flag, optional, readFields } from '../core/fields.ts';
import type { Call } from '../core/request.ts';
import { accountRoutes } from './accounts/routes.ts';
import { emailSettingsRoutes } from './email-settings/settings.ts';
import { familyDashboard, learnerDashboard } from './familyDashboard.ts';
import { learnerProfile } from './learnerProfile.ts';
import { ownEnrollmentRoutes } from './my-profile/ownEnrollment.ts';
import { ownHealthRoutes } from './my-profile/ownHealth.ts';
import { staffDashboard } from './staffDashboard.ts';

/**
 * The spreads come last, so a spread route with the same key would replace one written above it.
 */
export const homeRoutes: Routes = {
  'GET /tavrel/dashboard': everyone(dashboard),
  'GET /profile': everyone(learnerProfile),
  ...accountRoutes,
  ...emailSettingsRoutes,
  ...ownHealthRoutes,
  ...ownEnrollmentRoutes,
};

function dashboard(call: Call): DashboardData {
  // Both flags count as false when left out, and only the staff dashboard uses them.
  const { include_active_subjects, include_attendance_risk } = readFields(call.query, {
    include_active_subjects: optional(flag, false),
    include_attendance_risk: optional(flag, false),
  });
  if (call.viewer.viewerMode === 'student') return learnerDashboard(call);
  if (call.viewer.viewerMode === 'family') return familyDashboard(call);
  // Whatever mode isn't named above ends here, so a new kind of viewer needs its own branch before
  // this line.
  return staffDashboard(call, {
    active_subjects: include_active_subjects,
    attendance_risk: include_attendance_risk,
  });
}
