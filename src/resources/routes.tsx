import type { ReactNode } from 'react';
import { Navigate, type RouteObject } from 'react-router';
import type { inventoryTests } from '@/app/routes/guardRules';
import { InventoryRouteGuard, SchoolFormRouteGuard } from '@/app/routes/guards';
import { notYetBuilt } from '@/app/routes/NotYetBuilt';
import { useWorkspace } from '@/app/shell/workspace';

const LibraryWorkspacePage = notYetBuilt('Library');
const Sf3ReportPage = notYetBuilt('SF3 books issued and returned');
const InventoryDashboardPage = notYetBuilt('Inventory dashboard');
const InventoryItemsPage = notYetBuilt('Inventory items');
const LocationsCustodiansPage = notYetBuilt('Locations and custodians');
const InventoryTransactionsRoute = notYetBuilt('Borrowing and transactions');
const InventoryReportsPage = notYetBuilt('Inventory reports');
const BorrowingRequestsPage = notYetBuilt('Borrowing requests');
const ItemReleasesPage = notYetBuilt('Item releases');
const ItemReturnsPage = notYetBuilt('Item returns');

/** Learners and families have no catalogue or textbook list of their own, only what they borrowed. */
function LibraryRoute({ page }: { page: 'catalog' | 'assignments' | 'borrowing' }) {
  const { access } = useWorkspace();
  const borrowerOnly = access.isStudent || access.isFamily;
  if (borrowerOnly && page !== 'borrowing') return <Navigate to="/library/borrowing" replace />;
  return <LibraryWorkspacePage />;
}

function InventoryIndexRedirect() {
  const { access } = useWorkspace();
  const manages = access.canManageInventory || access.canManageAssignedInventory;
  return <Navigate to={manages ? '/inventory/dashboard' : '/inventory/transactions'} replace />;
}

function guarded(path: string, permission: keyof typeof inventoryTests, page: ReactNode): RouteObject {
  return { path, element: <InventoryRouteGuard permission={permission}>{page}</InventoryRouteGuard> };
}

export const resourcesRoutes: RouteObject[] = [
  { path: 'library', element: <LibraryRoute page="catalog" /> },
  { path: 'library/assignments', element: <LibraryRoute page="assignments" /> },
  { path: 'library/borrowing', element: <LibraryRoute page="borrowing" /> },
  {
    path: 'reports/sf3',
    element: (
      <SchoolFormRouteGuard>
        <Sf3ReportPage />
      </SchoolFormRouteGuard>
    ),
  },
  { path: 'inventory', element: <InventoryIndexRedirect /> },
  guarded('inventory/dashboard', 'dashboard', <InventoryDashboardPage />),
  guarded('inventory/items', 'assigned', <InventoryItemsPage />),
  guarded('inventory/locations', 'assigned', <LocationsCustodiansPage />),
  guarded('inventory/transactions', 'transactions', <InventoryTransactionsRoute />),
  guarded('inventory/reports', 'reports', <InventoryReportsPage />),
  guarded('borrowing/requests', 'borrowing', <BorrowingRequestsPage />),
  guarded('borrowing/releases', 'borrowing', <ItemReleasesPage />),
  guarded('borrowing/returns', 'borrowing', <ItemReturnsPage />),
  { path: 'inventory/audit-logs', element: <Navigate to="/audit-logs" replace /> },
  { path: 'inventory/accounts', element: <Navigate to="/settings/accounts" replace /> },
  { path: 'inventory/settings', element: <Navigate to="/settings/email" replace /> },
];
