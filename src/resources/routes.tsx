/*
 * Maps the addresses of the library, inventory, borrowing and SF3 pages to their screens. Screens
 * are handed to `lazyScreen` as import functions, and most routes wrap them in a permission guard
 * and `OfOneYear`. Where the page depends on who is asking, a small component reads `access` from
 * the workspace and either picks a screen or redirects. Links from printed slips carry a
 * `transaction` parameter, which two of these components take into account.
 */
import type { ReactNode } from 'react';
import { Navigate, type RouteObject, useSearchParams } from 'react-router';
import type { inventoryTests } from '@/app/routes/guardRules';
import { InventoryRouteGuard, SchoolFormRouteGuard } from '@/app/routes/guards';
import { lazyScreen } from '@/app/routes/lazyScreen';
import { OfOneYear } from '@/app/routes/OfOneYear';
import { useWorkspace } from '@/app/shell/workspace';

/**
 * The import stands inside a function, so `lazyScreen` decides when it runs. The `then` picks the
 * named export out of the loaded module.
 */
const LibraryWorkspacePage = lazyScreen(() =>
  import('./library/LibraryWorkspacePage').then((file) => file.LibraryWorkspacePage),
);
const Sf3ReportPage = lazyScreen(() =>
  import('./library/sf3/Sf3ReportPage').then((file) => file.Sf3ReportPage),
);
const InventoryDashboardPage = lazyScreen(() =>
  import('./inventory/dashboard/InventoryDashboardPage').then((file) => file.InventoryDashboardPage),
);
const InventoryItemsPage = lazyScreen(() =>
  import('./inventory/items/InventoryItemsPage').then((file) => file.InventoryItemsPage),
);
const LocationsCustodiansPage = lazyScreen(() =>
  import('./inventory/locations/LocationsCustodiansPage').then((file) => file.LocationsCustodiansPage),
);
const SelfBorrowingPage = lazyScreen(() =>
  import('./borrowing/self/SelfBorrowingPage').then((file) => file.SelfBorrowingPage),
);
const InventoryTransactionsPage = lazyScreen(() =>
  import('./inventory/transactions/InventoryTransactionsPage').then((file) => file.InventoryTransactionsPage),
);
const SignedRequestPage = lazyScreen(() =>
  import('./borrowing/slip/SignedRequestPage').then((file) => file.SignedRequestPage),
);
const InventoryReportsPage = lazyScreen(() =>
  import('./inventory/reports/InventoryReportsPage').then((file) => file.InventoryReportsPage),
);
const BorrowingRequestsPage = lazyScreen(() =>
  import('./borrowing/requests/BorrowingRequestsPage').then((file) => file.BorrowingRequestsPage),
);
/**
 * Releases and returns are two exports of the same module, so a change to DeskPage concerns both
 * routes.
 */
const ItemReleasesPage = lazyScreen(() =>
  import('./borrowing/desk/DeskPage').then((file) => file.ItemReleasesPage),
);
const ItemReturnsPage = lazyScreen(() =>
  import('./borrowing/desk/DeskPage').then((file) => file.ItemReturnsPage),
);

/** Learners and families have no catalogue or textbook list of their own, only what they borrowed. */
function LibraryRoute({ page }: { page: 'catalog' | 'assignments' | 'borrowing' }) {
  // The hooks stand before the early return because React needs them called in the same order on
  // each render.
  const { access } = useWorkspace();
  const [params] = useSearchParams();
  const borrowerOnly = access.isStudent || access.isFamily;
  if (borrowerOnly && page !== 'borrowing') {
    // The code on a textbook's slip also leads here whoever has signed it.
    const isSlip = page === 'assignments' && params.has('transaction');
    // A student with id 12 who opens library/assignments?transaction=42 is led to
    // /students/12?tab=library. Without a student id, or for the catalogue, `own` is falsy and the
    // borrowing page is taken. `replace` keeps the refused address out of the history, so going
    // back doesn't lead into the redirect again.
    const own = isSlip && access.studentId && `/students/${access.studentId}?tab=library`;
    return <Navigate to={own || '/library/borrowing'} replace />;
  }
  return (
    <OfOneYear>
      <LibraryWorkspacePage view={page} />
    </OfOneYear>
  );
}

/**
 * Managing goes first, so someone who both manages and lends lands on the dashboard. The borrowing
 * requests are the start only for lenders who can't view the inventory, and the transactions are
 * for everyone else.
 */
function InventoryIndexRedirect() {
  const { access } = useWorkspace();
  const manages = access.canManageInventory || access.canManageAssignedInventory;
  const lends = access.canLendAssigned && !access.canViewInventory;
  const page = manages ? '/inventory/dashboard' : lends ? '/borrowing/requests' : '/inventory/transactions';
  return <Navigate to={page} replace />;
}

/** Learners see what they borrow themselves. The code on every slip leads here, also the teachers who sign it. */
function InventoryTransactionsRoute() {
  const { access } = useWorkspace();
  // A missing parameter becomes 0 and a text such as 'abc' becomes NaN; neither is above 0, so
  // both continue to the ordinary page.
  const request = Number(useSearchParams()[0].get('transaction'));
  // Stands before the guard, so staff who can't view the inventory reach the one request named in
  // the address without passing the `transactions` check. Without a valid id they go through the
  // guard like others.
  if (access.isStaff && !access.canViewInventory && request > 0) return <SignedRequestPage id={request} />;
  return (
    <InventoryRouteGuard permission="transactions">
      {access.canSelfBorrow ? <SelfBorrowingPage /> : <InventoryTransactionsPage />}
    </InventoryRouteGuard>
  );
}

/**
 * The guard is outermost, so the permission is dealt with before the year and the page. Its type
 * admits only keys of `inventoryTests`, which makes a misspelt permission a compile error.
 */
function guarded(path: string, permission: keyof typeof inventoryTests, page: ReactNode): RouteObject {
  return {
    path,
    element: (
      <InventoryRouteGuard permission={permission}>
        <OfOneYear>{page}</OfOneYear>
      </InventoryRouteGuard>
    ),
  };
}

/**
 * The transactions route isn't built with `guarded`, because its component has to look at the
 * address before it applies the guard itself. The inventory index has no guard of its own: it only
 * redirects, and the page it leads to does the checking. The last three entries send their
 * addresses on to pages outside the inventory.
 */
export const resourcesRoutes: RouteObject[] = [
  { path: 'library', element: <LibraryRoute page="catalog" /> },
  { path: 'library/assignments', element: <LibraryRoute page="assignments" /> },
  { path: 'library/borrowing', element: <LibraryRoute page="borrowing" /> },
  {
    path: 'reports/sf3',
    element: (
      <SchoolFormRouteGuard form="sf3">
        <OfOneYear>
          <Sf3ReportPage />
        </OfOneYear>
      </SchoolFormRouteGuard>
    ),
  },
  { path: 'inventory', element: <InventoryIndexRedirect /> },
  guarded('inventory/dashboard', 'dashboard', <InventoryDashboardPage />),
  guarded('inventory/items', 'items', <InventoryItemsPage />),
  guarded('inventory/locations', 'assigned', <LocationsCustodiansPage />),
  {
    path: 'inventory/transactions',
    element: (
      <OfOneYear>
        <InventoryTransactionsRoute />
      </OfOneYear>
    ),
  },
  guarded('inventory/reports', 'reports', <InventoryReportsPage />),
  guarded('borrowing/requests', 'borrowing', <BorrowingRequestsPage />),
  guarded('borrowing/releases', 'borrowing', <ItemReleasesPage />),
  guarded('borrowing/returns', 'borrowing', <ItemReturnsPage />),
  { path: 'inventory/audit-logs', element: <Navigate to="/audit-logs" replace /> },
  { path: 'inventory/accounts', element: <Navigate to="/settings/accounts" replace /> },
  { path: 'inventory/settings', element: <Navigate to="/settings/email" replace /> },
];
