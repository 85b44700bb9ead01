/*
 * Maps three paths to attendance screens, each reached through a dynamic import that picks the
 * named export out of its module. Two of the paths put the screen behind a menu guard, which names
 * the feature it depends on.
 */
import type { RouteObject } from 'react-router';
import { MenuRouteGuard } from '@/app/routes/guards';
import { lazyScreen } from '@/app/routes/lazyScreen';
import { OfOneYear } from '@/app/routes/OfOneYear';

const DailyAttendancePage = lazyScreen(() =>
  import('./daily/DailyAttendancePage').then((file) => file.DailyAttendancePage),
);
const SectionBeadlesPage = lazyScreen(() =>
  import('./beadles/SectionBeadlesPage').then((file) => file.SectionBeadlesPage),
);
const AttendanceSecurityPage = lazyScreen(() =>
  import('./security/AttendanceSecurityPage').then((file) => file.AttendanceSecurityPage),
);

/**
 * Wrappers nest from the outside in: for the security settings the menu guard stands around the
 * one-year wrapper, and the page is innermost.
 */
export const attendanceRoutes: RouteObject[] = [
  { path: 'attendance', element: <DailyAttendancePage /> },
  {
    path: 'attendance/beadles',
    element: (
      <MenuRouteGuard feature="beadles" refusal="beadles">
        <SectionBeadlesPage />
      </MenuRouteGuard>
    ),
  },
  {
    path: 'settings/attendance-security',
    element: (
      <MenuRouteGuard feature="attendance_security">
        <OfOneYear>
          <AttendanceSecurityPage />
        </OfOneYear>
      </MenuRouteGuard>
    ),
  },
];
