import type { RouteObject } from 'react-router';
import type { healthTests } from '@/app/routes/guardRules';
import { HealthRouteGuard } from '@/app/routes/guards';
import { notYetBuilt } from '@/app/routes/NotYetBuilt';

const HealthRouteSwitch = notYetBuilt('School health');

function guarded(path: string, permission: keyof typeof healthTests): RouteObject {
  const element = (
    <HealthRouteGuard permission={permission}>
      <HealthRouteSwitch />
    </HealthRouteGuard>
  );
  return { path, element };
}

export const healthRoutes: RouteObject[] = [
  guarded('health', 'view'),
  guarded('health/statistics', 'statistics'),
  guarded('health/services', 'services'),
  guarded('health/medicines', 'manage'),
  guarded('health/settings', 'manage'),
];
