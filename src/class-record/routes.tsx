import type { RouteObject } from 'react-router';
import { ClassRecordRouteGuard } from '@/app/routes/guards';
import { lazyScreen } from '@/app/routes/lazyScreen';
import { notYetBuilt } from '@/app/routes/NotYetBuilt';

const ClassRecordPage = lazyScreen(() =>
  import('./page/ClassRecordPage').then((file) => file.ClassRecordPage),
);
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
