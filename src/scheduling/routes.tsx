/*
 * Maps two paths to their pages. Each page module is imported through `lazyScreen`, and the `then`
 * step picks the named export to render.
 */
import type { RouteObject } from 'react-router';
import { lazyScreen } from '@/app/routes/lazyScreen';

const ClassProgramPage = lazyScreen(() =>
  import('./program/ClassProgramPage').then((file) => file.ClassProgramPage),
);
const SchoolCalendarPage = lazyScreen(() =>
  import('./calendar/SchoolCalendarPage').then((file) => file.SchoolCalendarPage),
);

export const schedulingRoutes: RouteObject[] = [
  { path: 'class-program', element: <ClassProgramPage /> },
  { path: 'attendance/calendar', element: <SchoolCalendarPage /> },
];
