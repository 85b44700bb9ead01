import type { RouteObject } from 'react-router';
import { lazyScreen } from '@/app/routes/lazyScreen';
import { notYetBuilt } from '@/app/routes/NotYetBuilt';

const DailyAttendancePage = lazyScreen(() =>
  import('./daily/DailyAttendancePage').then((file) => file.DailyAttendancePage),
);
const SectionBeadlesPage = notYetBuilt('Section beadles');
const AttendanceSecurityPage = notYetBuilt('Camera and geofencing');

export const attendanceRoutes: RouteObject[] = [
  { path: 'attendance', element: <DailyAttendancePage /> },
  { path: 'attendance/beadles', element: <SectionBeadlesPage /> },
  { path: 'settings/attendance-security', element: <AttendanceSecurityPage /> },
];
