/*
 * Checks the whole route table without rendering it: which paths exist, which of them need a
 * session, and which guard stands before a page with which argument. Paths are matched by the
 * router's own function, and the elements found on the way are inspected as plain objects.
 */
import { type ComponentProps, isValidElement, type ReactElement } from 'react';
import { matchRoutes } from 'react-router';
import { expect, test } from 'vitest';
import { menuGroups } from '@/app/shell/menuGroups';
import {
  ClassRecordRouteGuard,
  HealthRouteGuard,
  InventoryRouteGuard,
  SchoolFormRouteGuard,
  StaffOnlyRoute,
} from './guards';
import { routeTable } from './routeTable';
import { WorkspaceRoute } from './WorkspaceRoute';

/**
 * Matches run from the outermost route to the innermost, so the last element is the screen or its
 * guard. A last match on "*" means that no page has this path. A WorkspaceRoute with "alone" also
 * serves people without a session, so it doesn't count as a sign-in.
 */
function open(path: string) {
  const matches = matchRoutes(routeTable, path) ?? [];
  const elements = matches.map(({ route }) => route.element).filter((element) => isValidElement(element));
  return {
    found: matches.at(-1)?.route.path !== '*',
    signedIn: elements.some(
      ({ type, props }) => type === WorkspaceRoute && !(props as ComponentProps<typeof WorkspaceRoute>).alone,
    ),
    screen: elements.at(-1),
  };
}

test('every public page opens without a session', () => {
  const pages = [
    '/register/student',
    '/about',
    '/privacy',
    '/documentation',
    '/legal',
    '/payments/receipt/R-1',
    '/certificates/lac/verify/L-1',
  ];
  // Comparing the failing paths with an empty list makes a failure name the pages concerned.
  expect(pages.filter((path) => !open(path).found || open(path).signedIn)).toEqual([]);
});

test('every signed-in page has its route, behind the sign-in', () => {
  const publicPages = ['/documentation', '/legal', '/privacy', '/about'];
  // Taken from the menu itself, so a new menu entry without a route fails here.
  const menu = menuGroups.flatMap(({ items }) => items.map(([path]) => path));
  const others = [
    '/teachers/4',
    '/students/7',
    '/anecdotal/guidance',
    '/family/children/7/reading-progress',
    '/certificates/honors',
    '/certificates/verify/C-1',
    '/inventory',
    '/inventory/audit-logs',
    '/inventory/accounts',
    '/inventory/settings',
    '/settings/governance',
  ];
  const pages = [...menu.filter((path) => !publicPages.includes(path)), ...others];
  expect(pages.filter((path) => !open(path).found || !open(path).signedIn)).toEqual([]);
});

// These paths come close to real ones: /payments/receipt lacks the number that
// /payments/receipt/R-1 has, and /students/7/grades goes one step beyond /students/7.
test.each(['/nothing', '/students/7/grades', '/payments/receipt', '/games'])(
  '%s leads to the not-found page, not to the sign-in',
  (path) => expect(open(path)).toMatchObject({ found: false, signedIn: false }),
);

// Each row holds a guard, its exact arguments and the paths behind it. An empty argument means
// that the guard is used with its default: /reports/sf9b falls under the general school form rule,
// while /reports/sf9 names its own.
test.each([
  [ClassRecordRouteGuard, {}, ['/class-record']],
  [StaffOnlyRoute, {}, ['/attendance/provenance', '/reconciliation', '/synchronization']],
  [SchoolFormRouteGuard, { form: 'sf2' }, ['/attendance/sf2']],
  [SchoolFormRouteGuard, { form: 'sf3' }, ['/reports/sf3']],
  [SchoolFormRouteGuard, { form: 'sf4' }, ['/reports/sf4']],
  [SchoolFormRouteGuard, { form: 'sf9' }, ['/reports/sf9']],
  [SchoolFormRouteGuard, {}, ['/reports/sf9b', '/reports/sf10', '/certificates/honors']],
  [SchoolFormRouteGuard, { form: 'attendance_certificates' }, ['/certificates/attendance']],
  [SchoolFormRouteGuard, { form: 'verification' }, ['/certificates/verify/C-1']],
  [HealthRouteGuard, { permission: 'view' }, ['/health']],
  [HealthRouteGuard, { permission: 'statistics' }, ['/health/statistics']],
  [HealthRouteGuard, { permission: 'services' }, ['/health/services']],
  [HealthRouteGuard, { permission: 'manage' }, ['/health/medicines', '/health/settings']],
  [InventoryRouteGuard, { permission: 'dashboard' }, ['/inventory/dashboard']],
  [InventoryRouteGuard, { permission: 'items' }, ['/inventory/items']],
  [InventoryRouteGuard, { permission: 'assigned' }, ['/inventory/locations']],
  [InventoryRouteGuard, { permission: 'reports' }, ['/inventory/reports']],
  [
    InventoryRouteGuard,
    { permission: 'borrowing' },
    ['/borrowing/requests', '/borrowing/releases', '/borrowing/returns'],
  ],
])('%o %o guards %s', (guard, argument, paths) => {
  for (const path of paths) {
    const screen = open(path).screen as ReactElement<object>;
    // The page inside is set aside, so what remains is what the route asks of its guard: for
    // /attendance/sf2 that is the form "sf2" and nothing else.
    const { children, ...asked } = screen.props as { children: unknown };
    expect([screen.type, asked], path).toEqual([guard, argument]);
  }
});
