import type { RouteObject } from 'react-router';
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

export const attendanceRoutes: RouteObject[] = [
  { path: 'attendance', element: <DailyAttendancePage /> },
  { path: 'attendance/beadles', element: <SectionBeadlesPage /> },
  {
    path: 'settings/attendance-security',
    element: (
      <OfOneYear>
        <AttendanceSecurityPage />
      </OfOneYear>
    ),
  },
];
