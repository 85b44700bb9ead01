import type { RouteObject } from 'react-router';
import { notYetBuilt } from '@/app/routes/NotYetBuilt';

const PublicInfoFrame = notYetBuilt<{ page: 'about' | 'privacy' | 'documentation' | 'legal' }>(
  'School information',
);
const SystemFlowRoute = notYetBuilt('System flow');
const IssuancesPage = notYetBuilt('Official issuances');

export const publicDocsRoutes: RouteObject[] = [
  { path: '/about', element: <PublicInfoFrame page="about" /> },
  { path: '/privacy', element: <PublicInfoFrame page="privacy" /> },
  { path: '/documentation', element: <PublicInfoFrame page="documentation" /> },
  { path: '/legal', element: <PublicInfoFrame page="legal" /> },
  { path: '/documentation/flowchart', element: <SystemFlowRoute /> },
];

export const docsRoutes: RouteObject[] = [{ path: 'issuances', element: <IssuancesPage /> }];
