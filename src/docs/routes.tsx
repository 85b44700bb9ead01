import type { RouteObject } from 'react-router';
import { lazyScreen } from '@/app/routes/lazyScreen';

const PublicInfoFrame = lazyScreen(() =>
  import('./public/PublicInfoFrame').then((file) => file.PublicInfoFrame),
);
const SystemFlowRoute = lazyScreen(() =>
  import('./guide/SystemFlowRoute').then((file) => file.SystemFlowRoute),
);
const IssuancesPage = lazyScreen(() =>
  import('./issuances/IssuancesPage').then((file) => file.IssuancesPage),
);

export const publicDocsRoutes: RouteObject[] = [
  { path: '/about', element: <PublicInfoFrame page="about" /> },
  { path: '/privacy', element: <PublicInfoFrame page="privacy" /> },
  { path: '/documentation', element: <PublicInfoFrame page="documentation" /> },
  { path: '/legal', element: <PublicInfoFrame page="legal" /> },
  { path: '/documentation/flowchart', element: <SystemFlowRoute /> },
];

export const docsRoutes: RouteObject[] = [{ path: 'issuances', element: <IssuancesPage /> }];
