/*
 * Renders one page inside an in-memory router, with a session and workspace context made up from a
 * few options. The page reads the workspace from the Outlet's context, as it would below the
 * shell. The router comes back too, so a test can check where the page has navigated.
 */
import type { ReactNode } from 'react';
import { createMemoryRouter, type Location, Outlet, parsePath, RouterProvider } from 'react-router';
import { render } from 'vitest-browser-react';
import type { AccessFlags, SchoolContext } from '@/app/access/types';
import type { AuthSession, AuthUser } from '@/app/session/types';
import { AuthContext } from '@/app/session/useAuth';

type Viewer = {
  actorId?: number;
  access?: Partial<AccessFlags>;
  context?: SchoolContext;
  workModes?: AuthUser['work_modes'];
  /** The page's route, when it has parameters. */
  route?: string;
};

/** For tests: a page as a signed-in user opens it in the shell. All other addresses show another page. */
export async function openInWorkspace(
  page: ReactNode,
  address: string | Partial<Location>,
  { actorId = 1, access = {}, context, workModes, route }: Viewer = {},
) {
  // Only the user's id and work modes are filled in; the cast hides that the rest of the session
  // is undefined.
  const session = { user: { id: actorId, work_modes: workModes } } as Partial<AuthSession> as AuthSession;
  // The spread is shallow: a context with its own school replaces { id: 1 } whole, while
  // school_year keeps id 3 unless it is given too.
  const workspace = { nimbraContext: { school: { id: 1 }, school_year: { id: 3 }, ...context }, access };
  // Routes match on the path alone, so a query is cut off here but stays in the router's first
  // entry.
  const { pathname } = typeof address === 'string' ? parsePath(address) : address;
  const router = createMemoryRouter(
    [
      {
        element: <Outlet context={workspace} />,
        children: [
          { path: route ?? pathname, element: page },
          { path: '*', element: <p>Another page</p> },
        ],
      },
    ],
    { initialEntries: [address] },
  );
  const screen = await render(
    <AuthContext value={session}>
      <RouterProvider router={router} />
    </AuthContext>,
  );
  return { screen, router };
}
