import type { RouteObject } from 'react-router';
import { ClassRecordRouteGuard } from '@/app/routes/guards';
import { notYetBuilt } from '@/app/routes/NotYetBuilt';

const ClassRecordPage = notYetBuilt('Class record');
const ExamsPage = notYetBuilt('Courses and assessments');

export const classRecordRoutes: RouteObject[] = [
  {
    path: 'class-record',
    element: (
      <ClassRecordRouteGuard>
        <ClassRecordPage />
      </ClassRecordRouteGuard>
    ),
  },
  { path: 'exams', element: <ExamsPage /> },
];
