/*
 * Signs out through the real shell, session provider and route guard in a browser, with a test
 * server in place of the school's. Each test opens the workspace on a learner's page, then presses
 * the user's button and the sign-out button. What counts is where the user lands, and whether the
 * stored token survives when the question is answered with Cancel.
 */
import { BrowserRouter, Route, Routes, useLocation } from 'react-router';
import { beforeEach, expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import { startTestServer } from '@/app/http/testServer';
import { AuthProvider } from '@/app/session/AuthProvider';
import { ProtectedRoute } from '@/app/session/ProtectedRoute';
import { readStoredToken, saveStoredToken } from '@/app/session/tokenStore';
import { newUuid } from '@/app/uuid';
import { AppShell } from './AppShell';

/**
 * Prints the path and the navigation state as JSON, so a test can see whether anything of the
 * former page was handed to the sign-in page.
 */
function SignInPage() {
  const { pathname, state } = useLocation();
  return <output>{JSON.stringify([pathname, state])}</output>;
}

/**
 * Replaces the getter of navigator.onLine, so that a test can cut the connection halfway.
 */
const online = vi.spyOn(navigator, 'onLine', 'get');
/** No server gives one twice: the device remembers which have ended. */
let token: string;

// Storage and the connection are shared by the tests in this file: without the reset, the offline
// test would leave the next one offline.
beforeEach(() => {
  sessionStorage.clear();
  localStorage.clear();
  online.mockReturnValue(true);
  token = newUuid();
});

/**
 * Token and address must be in place before rendering, since the provider and BrowserRouter start
 * from them. The server knows only the session and the context; other requests get a 404.
 */
async function openWorkspace() {
  startTestServer(async ({ url }) => {
    // A short delay lets replies arrive after the first render, as they would from a network.
    await new Promise((resolve) => setTimeout(resolve, 5));
    if (url === '/auth/session') return { data: { user: { id: 1, name: 'Ana Cruz' } } };
    return url === '/context' ? { data: { school: { id: 9 } } } : { status: 404 };
  });
  await saveStoredToken(token, false);
  window.history.replaceState(null, '', '/students/7');
  return render(
    <BrowserRouter>
      <AuthProvider>
        <Routes>
          <Route path="login" element={<SignInPage />} />
          <Route
            element={
              <ProtectedRoute>
                <AppShell />
              </ProtectedRoute>
            }
          >
            <Route path="*" element={<p>A learner</p>} />
          </Route>
        </Routes>
      </AuthProvider>
    </BrowserRouter>,
  );
}

test('the next person does not land on the page of the one who signed out', async () => {
  const screen = await openWorkspace();
  await screen.getByRole('button', { name: /Ana Cruz/ }).click();
  await screen.getByRole('button', { name: 'Sign out' }).click();
  const signInPage = screen.getByText('/login');
  await expect.element(signInPage).toBeVisible();
  // The route guard's own redirect may still be on its way.
  await new Promise((resolve) => setTimeout(resolve, 100));
  // The null is the point: '/students/7' must not travel along as state, or the next sign-in could
  // return there.
  expect(signInPage.element().textContent).toBe('["/login",null]');
});

test('without a connection, which is the only way back in, it asks first', async () => {
  const screen = await openWorkspace();
  await screen.getByRole('button', { name: /Ana Cruz/ }).click();
  const signOut = screen.getByRole('button', { name: 'Sign out', exact: true });
  await expect.element(signOut).toBeVisible();
  // Cut only now, because the workspace needs its replies to open.
  online.mockReturnValue(false);

  await signOut.click();
  await expect.element(screen.getByText(/only sign in again when the connection is back/)).toBeVisible();
  await screen.getByRole('button', { name: 'Cancel' }).click();
  await expect.element(screen.getByText('A learner')).toBeInTheDocument();
  // Cancel must leave the session whole: the page still shows and the token is still stored.
  expect(await readStoredToken()).toBe(token);

  await signOut.click();
  await screen.getByRole('button', { name: 'Sign out anyway' }).click();
  await expect.element(screen.getByText('/login')).toBeVisible();
});

test('it asks as well when the school does not answer, though the device has a network', async () => {
  const screen = await openWorkspace();
  await screen.getByRole('button', { name: /Ana Cruz/ }).click();
  const signOut = screen.getByRole('button', { name: 'Sign out', exact: true });
  await expect.element(signOut).toBeVisible();
  // Takes the place of the working server once the shell is open. navigator.onLine still says
  // true, so the question can only come from the failed request.
  startTestServer(() => 'unreachable');
  await signOut.click();
  await screen.getByRole('button', { name: 'Cancel' }).click();
  expect(await readStoredToken()).toBe(token);
});
