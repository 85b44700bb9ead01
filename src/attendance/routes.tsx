import type { RouteObject } from 'react-router';
import { notYetBuilt } from '@/app/routes/NotYetBuilt';

const DailyAttendancePage = notYetBuilt('Daily attendance');
const SectionBeadlesPage = notYetBuilt('Section beadles');
const AttendanceSecurityPage = notYetBuilt('Camera and geofencing');

export const attendanceRoutes: RouteObject[] = [
  { path: 'attendance', element: <DailyAttendancePage /> },
  { path: 'attendance/beadles', element: <SectionBeadlesPage /> },
  { path: 'settings/attendance-security', element: <AttendanceSecurityPage /> },
];
