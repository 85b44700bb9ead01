/*
 * Renders the class record page in a browser test, with a session, a workspace and an in-memory
 * router around it.
 */
import { createMemoryRouter, Outlet, RouterProvider } from 'react-router';
import { render } from 'vitest-browser-react';
import type { AccessFlags } from '@/app/access/types';
import type { AuthSession } from '@/app/session/types';
import { AuthContext } from '@/app/session/useAuth';
import { ClassRecordPage } from './ClassRecordPage';

/** For tests: the page as a signed-in member of staff opens it. */
export async function openClassRecord(actorId: number, address = '/class-record?load=7&period=1') {
  // Only the user's id is filled in; the cast hides the other fields from the type checker.
  const session = { user: { id: actorId } } as Partial<AuthSession> as AuthSession;
  // Without access flags the viewer is neither student nor family, so the page filters its loads.
  const workspace = {
    nimbraContext: { school: { id: 1 }, school_year: { id: 3 } },
    access: {} as AccessFlags,
  };
  // Leaving the page lands on the catch-all route, and the returned router lets a test read the
  // address.
  const router = createMemoryRouter(
    [
      {
        element: <Outlet context={workspace} />,
        children: [
          { path: 'class-record', element: <ClassRecordPage /> },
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
