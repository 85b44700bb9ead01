/*
 * Opens the public pages in a browser under different sessions and checks what a reader finds
 * there. A helper puts a made-up session and a starting address around the routes, and a test
 * server answers the requests. The first tests go through the real route table, so they cover the
 * choice between the page by itself and the page within the workspace. The last one renders the
 * documentation article directly, without the routes.
 */
import { Suspense } from 'react';
import { Link, MemoryRouter, useRoutes } from 'react-router';
import { expect, test } from 'vitest';
import { render } from 'vitest-browser-react';
import { startTestServer } from '@/app/http/testServer';
import { markDownloadedToday } from '@/app/offline/dailyMarker';
import { WorkspaceRoute } from '@/app/routes/WorkspaceRoute';
import type { AuthSession, AuthUser } from '@/app/session/types';
import { AuthContext } from '@/app/session/useAuth';
import { DocumentationArticle } from './public/documentation/DocumentationArticle';
import { publicDocsRoutes } from './routes';
// What the routes load when they are opened is here from the start: a slow machine isn't what is tested.
import '@/app/shell/AppShell';
import './public/privacy/PrivacyArticle';
import './public/PublicInfoArticle';

/**
 * Shared by the tests below; rows that need another role or state spread it into a new object and
 * leave this one as it is.
 */
const user: AuthUser = { id: 1, name: 'Ana Cruz', role: 'admin' };

/**
 * The public routes stand beside a catch-all that is wrapped in WorkspaceRoute too. Any other
 * address, such as /classes, thus shows a workspace page with a link to follow.
 */
const Pages = () =>
  useRoutes([
    ...publicDocsRoutes,
    {
      element: <WorkspaceRoute />,
      children: [{ path: '*', element: <Link to="/privacy">To the privacy notice</Link> }],
    },
  ]);

/**
 * Without further fields the session is that of a visitor: ready, no error and no user. What the
 * caller gives is spread over this, and the cast spares the tests the rest of AuthSession.
 * Suspense is needed because the routes load their pages lazily.
 */
function open(path: string, session: Partial<AuthSession>, page = <Pages />) {
  return render(
    <AuthContext value={{ ready: true, initializationError: '', user: null, ...session } as AuthSession}>
      <MemoryRouter initialEntries={[path]}>
        <Suspense>{page}</Suspense>
      </MemoryRouter>
    </AuthContext>,
  );
}

// Each row pairs a state of the session with the link that must lead on from the notice. Someone
// who isn't signed in, or not yet known to be, gets "Sign in"; someone who is signed in but can't
// enter the workspace gets the way back to it.
test.each<[string, Partial<AuthSession>, string]>([
  ['who only visits', {}, 'Sign in'],
  ['whose session could not be restored', { ready: false, initializationError: 'No answer.' }, 'Sign in'],
  ['whose session is long in coming', { ready: false }, 'Sign in'],
  ['whose school can not be opened', { authenticated: true, user }, 'Back to workspace'],
  [
    'who waits for approval',
    { authenticated: true, user: { ...user, access_state: 'pending_approval' } },
    'Back to workspace',
  ],
])('the privacy notice is there for someone %s', async (_who, session, way) => {
  // The server refuses every request, so the notice has to appear without any data from the
  // school. For a signed-in user this is also what makes the school impossible to open.
  startTestServer(() => ({ status: 503 }));
  const screen = await open('/privacy', session);
  await expect.element(screen.getByRole('heading', { name: 'Data Privacy Notice' })).toBeVisible();
  await expect.element(screen.getByRole('link', { name: way })).toBeVisible();
});

// Guards against the workspace being built anew when the reader moves between two routes that each
// have a WorkspaceRoute of their own.
test('from a page to the privacy notice, the workspace stays', async () => {
  // The download for days without connection asks for the school as well, after a while.
  markDownloadedToday(user.id, '');
  // Only the question for the school gets an answer, which is enough for the workspace to open;
  // everything else is told 404.
  const server = startTestServer(({ url }) =>
    url === '/context' ? { data: { data: { school: { id: 9 } } } } : { status: 404 },
  );
  const screen = await open('/classes', { authenticated: true, user });
  await screen.getByRole('link', { name: 'To the privacy notice' }).click();
  await expect.element(screen.getByRole('heading', { name: 'Data Privacy Notice' })).toBeVisible();
  // The button with the user's name belongs to the frame of the workspace, not to the notice, so
  // seeing it shows that the page opened inside.
  await expect.element(screen.getByRole('button', { name: /Ana Cruz/ })).toBeVisible();
  // A workspace that was taken down and mounted again would ask for its context a second time.
  // This count is the actual proof that it stayed.
  expect(server.urls().filter((url) => url === '/context')).toHaveLength(1);
});

// Both conditions are needed for the lesson, so one row fulfils both and each of the others fails
// exactly one of them.
test.each<[boolean, string, boolean]>([
  [true, 'admin', true],
  [true, 'teacher', false],
  [false, 'admin', false],
])('in the workspace (%s), as %s: the lesson is offered: %s', async (embedded, role, offered) => {
  // The new role replaces the admin of the shared user, since it is spread last.
  const session = { user: { ...user, role } };
  const screen = await open('/documentation', session, <DocumentationArticle embedded={embedded} />);
  await expect.element(screen.getByRole('heading', { name: 'System Documentation' })).toBeVisible();
  // The absence of a link can't be waited for, so the links are counted at once. That is sound
  // only because the heading was awaited first, which shows that the article has been rendered.
  expect(screen.getByRole('link', { name: 'Open flow explorer' }).elements()).toHaveLength(offered ? 1 : 0);
});
