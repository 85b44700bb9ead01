/*
 * Declares the health pages and who may open them. Each route goes through guarded, which puts the
 * permission check around the year wrapper and that around the page. The pages are imported on
 * demand, so their code is split from that of the routes.
 */
import type { ReactNode } from 'react';
import type { RouteObject } from 'react-router';
import type { healthTests } from '@/app/routes/guardRules';
import { HealthRouteGuard } from '@/app/routes/guards';
import { lazyScreen } from '@/app/routes/lazyScreen';
import { OfOneYear } from '@/app/routes/OfOneYear';

/**
 * The modules export their page by name, so the promise is mapped to that one component.
 */
const HealthWorkspacePage = lazyScreen(() =>
  import('./workspace/HealthWorkspacePage').then((file) => file.HealthWorkspacePage),
);
const HealthServicesPage = lazyScreen(() =>
  import('./services/HealthServicesPage').then((file) => file.HealthServicesPage),
);
const ClinicMedicinesPage = lazyScreen(() =>
  import('./medicines/ClinicMedicinesPage').then((file) => file.ClinicMedicinesPage),
);
const HealthSettingsPage = lazyScreen(() =>
  import('./settings/HealthSettingsPage').then((file) => file.HealthSettingsPage),
);

/**
 * The permission must be a key of healthTests, so a misspelt one fails to compile.
 */
function guarded(path: string, permission: keyof typeof healthTests, page: ReactNode): RouteObject {
  const element = (
    <HealthRouteGuard permission={permission}>
      <OfOneYear>{page}</OfOneYear>
    </HealthRouteGuard>
  );
  return { path, element };
}

/**
 * The records and the statistics share one page component, told apart by a prop, but ask for
 * different permissions.
 */
export const healthRoutes: RouteObject[] = [
  guarded('health', 'view', <HealthWorkspacePage />),
  guarded('health/statistics', 'statistics', <HealthWorkspacePage statistics />),
  guarded('health/services', 'services', <HealthServicesPage />),
  guarded('health/medicines', 'manage', <ClinicMedicinesPage />),
  guarded('health/settings', 'manage', <HealthSettingsPage />),
];
