/*
 * Declares the routes `class-record`, wrapped in its guard, and `exams`; a dynamic `import()`
 * fetches the module of each screen, and the named export is picked out for `lazyScreen`.
 */
import type { RouteObject } from 'react-router';
import { ClassRecordRouteGuard } from '@/app/routes/guards';
import { lazyScreen } from '@/app/routes/lazyScreen';

const ClassRecordPage = lazyScreen(() =>
  import('./page/ClassRecordPage').then((file) => file.ClassRecordPage),
);
const ExamsPage = lazyScreen(() => import('./exams/ExamsPage').then((file) => file.ExamsPage));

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
