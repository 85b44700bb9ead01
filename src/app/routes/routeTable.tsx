/*
 * Builds the nested table from which the router picks what to show for an address. Registration,
 * the public routes of docs, payments and forms, and the catch-all stand at the top level, outside
 * WorkspaceRoute. The feature routes and the update alerts sit two levels deeper, under
 * WorkspaceRoute and then FeatureScreens, whose outlet draws the screen that matched.
 */
import { Suspense } from 'react';
import { Outlet, type RouteObject } from 'react-router';
import { useWorkspace } from '@/app/shell/workspace';
import { attendanceRoutes } from '@/attendance/routes';
import { classRecordRoutes } from '@/class-record/routes';
import { directoryRoutes } from '@/directory/routes';
import { docsRoutes, publicDocsRoutes } from '@/docs/routes';
import { familyRoutes } from '@/family/routes';
import { formsRoutes, publicFormsRoutes } from '@/forms/routes';
import { gamesRoutes } from '@/games/routes';
import { healthRoutes } from '@/health/routes';
import { homeRoutes } from '@/home/routes';
import { paymentsRoutes, publicPaymentsRoutes } from '@/payments/routes';
import { resourcesRoutes } from '@/resources/routes';
import { schedulingRoutes } from '@/scheduling/routes';
import { supportRoutes } from '@/support/routes';
import { lazyScreen, ScreenLoading } from './lazyScreen';
import { WorkspaceRoute } from './WorkspaceRoute';

const NotFoundPage = lazyScreen(() => import('./NotFoundPage').then((file) => file.NotFoundPage));
const RegistrationPage = lazyScreen(() =>
  import('@/app/sign-in/registration/RegistrationPage').then((file) => file.RegistrationPage),
);
const UpdateAlertsPage = lazyScreen(() =>
  import('@/app/updates/UpdateAlertsPage').then((file) => file.UpdateAlertsPage),
);

/** Keeps the menu and the top bar in place while a screen's file is on its way. */
function FeatureScreens() {
  // An outlet hands its screens only the context it is given itself, so the result of useWorkspace
  // is passed on here for them to read with useOutletContext.
  return (
    <Suspense fallback={<ScreenLoading />}>
      <Outlet context={useWorkspace()} />
    </Suspense>
  );
}

/**
 * The router ranks matches by how specific they are, so `*` wins only where nothing else matches.
 * The two wrapping entries have no path and add nothing to the address.
 */
export const routeTable: RouteObject[] = [
  { path: '/register/:type', element: <RegistrationPage /> },
  ...publicDocsRoutes,
  ...publicPaymentsRoutes,
  ...publicFormsRoutes,
  {
    element: <WorkspaceRoute />,
    children: [
      {
        element: <FeatureScreens />,
        children: [
          ...homeRoutes,
          ...directoryRoutes,
          ...schedulingRoutes,
          ...attendanceRoutes,
          ...classRecordRoutes,
          ...formsRoutes,
          ...supportRoutes,
          ...familyRoutes,
          ...paymentsRoutes,
          ...resourcesRoutes,
          ...healthRoutes,
          ...gamesRoutes,
          ...docsRoutes,
          { path: 'update-alerts', element: <UpdateAlertsPage /> },
        ],
      },
    ],
  },
  { path: '*', element: <NotFoundPage /> },
];
