/*
 * Maps the paths of the home area to their pages. Each page comes through lazyScreen with its own
 * dynamic import, so this table can be loaded without the pages' code. The email and account
 * settings stand inside a MenuRouteGuard that names their feature.
 */
import type { RouteObject } from 'react-router';
import { MenuRouteGuard } from '@/app/routes/guards';
import { lazyScreen } from '@/app/routes/lazyScreen';
import { OfOneYear } from '@/app/routes/OfOneYear';

/**
 * The page modules export by name, so the component is picked out of the loaded module here and
 * below.
 */
const DashboardPage = lazyScreen(() =>
  import('./dashboard/DashboardPage').then((file) => file.DashboardPage),
);
const NotificationsPage = lazyScreen(() =>
  import('./notifications/NotificationsPage').then((file) => file.NotificationsPage),
);
const EmailSettingsPage = lazyScreen(() =>
  import('./email-settings/EmailSettingsPage').then((file) => file.EmailSettingsPage),
);
const AccountManagementPage = lazyScreen(() =>
  import('./accounts/AccountManagementPage').then((file) => file.AccountManagementPage),
);
const ProfileSettingsPage = lazyScreen(() =>
  import('./my-profile/settings/ProfileSettingsPage').then((file) => file.ProfileSettingsPage),
);

/**
 * The guard is outermost: OfOneYear and the page are its children and appear only if it renders
 * them.
 */
export const homeRoutes: RouteObject[] = [
  { index: true, element: <DashboardPage /> },
  { path: 'notifications', element: <NotificationsPage /> },
  {
    path: 'settings/email',
    element: (
      <MenuRouteGuard feature="settings">
        <OfOneYear>
          <EmailSettingsPage />
        </OfOneYear>
      </MenuRouteGuard>
    ),
  },
  {
    path: 'settings/accounts',
    element: (
      <MenuRouteGuard feature="accounts">
        <AccountManagementPage />
      </MenuRouteGuard>
    ),
  },
  { path: 'settings/profile', element: <ProfileSettingsPage /> },
];
