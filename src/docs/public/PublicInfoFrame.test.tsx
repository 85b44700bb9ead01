/*
 * Checks that the public texts can be read whatever the state of the session, and that the
 * documentation offers its lesson to the right readers only. Both tests put a made-up session
 * around the page through the context.
 */
import { MemoryRouter } from 'react-router';
import { expect, test } from 'vitest';
import { render } from 'vitest-browser-react';
import { startTestServer } from '@/app/http/testServer';
import type { AuthSession, AuthUser } from '@/app/session/types';
import { AuthContext } from '@/app/session/useAuth';
import { DocumentationArticle } from './documentation/DocumentationArticle';
import { PublicInfoFrame } from './PublicInfoFrame';

const user: AuthUser = { id: 1, name: 'Ana Cruz', role: 'admin' };

/**
 * Starts from a visitor who is ready and signed out; the given fields come last and so override
 * these. The cast covers the parts of a session that are left out.
 */
function open(page: React.ReactNode, session: Partial<AuthSession>) {
  return render(
    <AuthContext value={{ ready: true, initializationError: '', user: null, ...session } as AuthSession}>
      <MemoryRouter initialEntries={['/privacy']}>{page}</MemoryRouter>
    </AuthContext>,
  );
}

test.each<[string, Partial<AuthSession>, string]>([
  ['who only visits', {}, 'Sign in'],
  ['whose session could not be restored', { ready: false, initializationError: 'No answer.' }, 'Sign in'],
  ['whose session is long in coming', { ready: false }, 'Sign in'],
  ['whose school can not be opened', { authenticated: true, user }, 'Back to workspace'],
])('the privacy notice is there for someone %s', async (_who, session, way) => {
  // Every request fails, so the notice has to appear without help from the server.
  startTestServer(() => ({ status: 503 }));
  const screen = await open(<PublicInfoFrame page="privacy" />, session);
  await expect.element(screen.getByRole('heading', { name: 'Data Privacy Notice' })).toBeVisible();
  await expect.element(screen.getByRole('link', { name: way })).toBeVisible();
});

// Both conditions must hold: an administrator outside the workspace gets no link.
test.each<[boolean, string, boolean]>([
  [true, 'admin', true],
  [true, 'teacher', false],
  [false, 'admin', false],
])('in the workspace (%s), as %s: the lesson is offered: %s', async (embedded, role, offered) => {
  const screen = await open(<DocumentationArticle embedded={embedded} />, { user: { ...user, role } });
  await expect.element(screen.getByRole('heading', { name: 'System Documentation' })).toBeVisible();
  // `elements()` doesn't wait, which is why the heading is awaited first.
  expect(screen.getByRole('link', { name: 'Open flow explorer' }).elements()).toHaveLength(offered ? 1 : 0);
});
