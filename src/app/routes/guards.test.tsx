import { MemoryRouter, Outlet, useLocation, useRoutes } from 'react-router';
import { expect, test } from 'vitest';
import { render } from 'vitest-browser-react';
import type { AccessFlags } from '@/app/access/types';
import type { AuthSession } from '@/app/session/types';
import { AuthContext } from '@/app/session/useAuth';
import { attendanceRoutes } from '@/attendance/routes';
import { directoryRoutes } from '@/directory/routes';
import { formsRoutes } from '@/forms/routes';
import { homeRoutes } from '@/home/routes';
import { resourcesRoutes } from '@/resources/routes';
import { supportRoutes } from '@/support/routes';
import { refusals } from './guardRules';

/**
 * Flags that a case leaves out are undefined and count as off. The address is printed with its
 * query, since some redirects add one: /settings/governance ends as "at
 * /sections?manage=officers;".
 */
function Workspace({ access }: { access: Partial<AccessFlags> }) {
  const { pathname, search } = useLocation();
  const page = useRoutes([
    {
      element: <Outlet context={{ nimbraContext: {}, access }} />,
      children: [
        ...resourcesRoutes,
        ...formsRoutes,
        ...directoryRoutes,
        ...attendanceRoutes,
        ...homeRoutes,
        ...supportRoutes,
      ],
    },
  ]);
  return (
    <>
      <p>at {pathname + search};</p>
      {page}
    </>
  );
}

const refused = 'Official school form is restricted';
/**
 * The menu and the beadles refusals share this title, so the case of the teacher at the beadles
 * page looks for the message instead, which tells the two apart.
 */
const locked = 'This view is not available to your account';

// Each row holds a person, the flags, the path opened and the exact text to be seen. The
// transactions page is refused to a teacher, yet opens with ?transaction=8 in the address; a
// parent is refused in both cases.
test.each<[string, Partial<AccessFlags>, string, string]>([
  ['a custodian', { canManageAssignedInventory: true }, '/inventory', 'at /inventory/dashboard;'],
  ['a borrowing learner', { canSelfBorrow: true }, '/inventory', 'at /inventory/transactions;'],
  ['a learner', { isStudent: true }, '/library', 'at /library/borrowing;'],
  ['a parent', { isFamily: true }, '/library/assignments', 'at /library/borrowing;'],
  ['a librarian', { isStaff: true }, '/library/assignments', 'at /library/assignments;'],
  ['a teacher', { isStaff: true }, '/inventory/transactions', 'Inventory access is restricted'],
  ['a teacher', { isStaff: true }, '/inventory/transactions?transaction=8', 'Request #8'],
  ['a parent', { isFamily: true }, '/inventory/transactions?transaction=8', 'Inventory access is restricted'],
  ['a principal', {}, '/settings/governance', 'at /sections?manage=officers;'],
  ['a learner with a report card', { canViewSf9: true }, '/reports/sf9b', refused],
  ['an adviser', { canViewSchoolForms: true }, '/reports/sf9b', 'SF9 Report Card'],
  ['a parent', { isFamily: true }, '/rooms', locked],
  ['a learner', { isStudent: true }, '/attendance/beadles', locked],
  ['a teacher', { isStaff: true }, '/attendance/beadles', refusals.beadles.message],
  ['a parent', { isFamily: true }, '/settings/attendance-security', locked],
  ['a parent', { isFamily: true }, '/settings/accounts', locked],
  ['a learner', { isStudent: true }, '/settings/email', locked],
  ['a learner', { isStudent: true }, '/audit-logs', locked],
])('%s %o who opens %s sees %s', async (_, access, path, expected) => {
  const screen = await render(
    <AuthContext value={{ authenticated: true } as AuthSession}>
      <MemoryRouter initialEntries={[path]}>
        <Workspace access={access} />
      </MemoryRouter>
    </AuthContext>,
  );
  await expect.element(screen.getByText(expected, { exact: true })).toBeVisible();
});

test('who has another function reads that it may open the page', async () => {
  // Two functions on the account, while the access given below has neither canViewBorrowing nor
  // canLendAssigned. So the page is refused, and the hint about another function has something to
  // refer to.
  const work_modes = [
    { key: 'class_adviser', label: 'Class Adviser' },
    { key: 'librarian', label: 'Librarian' },
  ];
  const screen = await render(
    <AuthContext value={{ user: { id: 1, work_modes } } as AuthSession}>
      <MemoryRouter initialEntries={['/borrowing/returns']}>
        <Workspace access={{ isStaff: true }} />
      </MemoryRouter>
    </AuthContext>,
  );
  await expect.element(screen.getByText(refusals.inventory.message)).toBeVisible();
  // Matched by a pattern, as the hint may be part of a longer text.
  await expect.element(screen.getByText(/Another of your functions may open this page/)).toBeVisible();
});
