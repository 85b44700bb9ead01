import type { RouteObject } from 'react-router';
import { notYetBuilt } from '@/app/routes/NotYetBuilt';

const ClassProgramPage = notYetBuilt('Class and teacher program');
const SchoolCalendarPage = notYetBuilt('School calendar');

export const schedulingRoutes: RouteObject[] = [
  { path: 'class-program', element: <ClassProgramPage /> },
  { path: 'attendance/calendar', element: <SchoolCalendarPage /> },
];
