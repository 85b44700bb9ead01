import type { RouteObject } from 'react-router';
import { lazyScreen } from '@/app/routes/lazyScreen';
import { notYetBuilt } from '@/app/routes/NotYetBuilt';

const DashboardPage = lazyScreen(() =>
  import('./dashboard/DashboardPage').then((file) => file.DashboardPage),
);
const NotificationsPage = notYetBuilt('Notifications');
const EmailSettingsPage = notYetBuilt('E-mail settings');
const AccountManagementPage = notYetBuilt('Account management');
const ProfileSettingsPage = notYetBuilt('My profile');

export const homeRoutes: RouteObject[] = [
  { index: true, element: <DashboardPage /> },
  { path: 'notifications', element: <NotificationsPage /> },
  { path: 'settings/email', element: <EmailSettingsPage /> },
  { path: 'settings/accounts', element: <AccountManagementPage /> },
  { path: 'settings/profile', element: <ProfileSettingsPage /> },
];
