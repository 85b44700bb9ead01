import { MemoryRouter, Outlet, useLocation, useRoutes } from 'react-router';
import { expect, test } from 'vitest';
import { render } from 'vitest-browser-react';
import type { AccessFlags } from '@/app/access/types';
import type { AuthSession } from '@/app/session/types';
import { AuthContext } from '@/app/session/useAuth';
import { directoryRoutes } from '@/directory/routes';
import { formsRoutes } from '@/forms/routes';
import { resourcesRoutes } from '@/resources/routes';

function Workspace({ access }: { access: Partial<AccessFlags> }) {
  const { pathname, search } = useLocation();
  const page = useRoutes([
    {
      element: <Outlet context={{ nimbraContext: {}, access }} />,
      children: [...resourcesRoutes, ...formsRoutes, ...directoryRoutes],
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
