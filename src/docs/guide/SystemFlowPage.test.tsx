/*
 * Drives the system flow guide in a browser as a reader would, by the names of buttons, tabs and
 * fields. Two tests render the page alone and walk through a role's branches; the third renders
 * the public documentation routes under a changing session, to cover loading, failure and the
 * redirect to sign-in. Within a test the steps depend on their order, since each button appears
 * through the choice before it.
 */
import { BrowserRouter, MemoryRouter, useLocation, useRoutes } from 'react-router';
import { expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import type { AuthSession } from '@/app/session/types';
import { AuthContext } from '@/app/session/useAuth';
import { publicDocsRoutes } from '../routes';
import { SystemFlowPage } from './SystemFlowPage';

test('a learner’s part of the system, and the way back out of it', async () => {
  // The page contains router links, so it needs a router around it even when rendered alone.
  const screen = await render(<SystemFlowPage />, { wrapper: MemoryRouter });
  const press = (name: string | RegExp) => screen.getByRole('button', { name }).click();
  const path = screen.getByRole('navigation', { name: 'Flowchart path' });
  const jump = screen.getByLabelText('Jump to a module allowed for the selected role');
  // Jumping depends on the modules of a role, and none has been chosen yet.
  await expect.element(jump).toBeDisabled();
  await press(/^Existing account/);
  // Takes the failed login first, to prove that the retry loop leads back to the same decision
  // before the successful branch is taken.
  await press(/^No branch Login failed/);
  await press(/^Loop Retry login/);
  await press(/^Yes branch Login successful/);
  await press(/^18 available modules Student Views/);
  const areas = screen.getByRole('group', { name: 'Student operational areas' });
  // getByRole alone is a lazy locator; elements() reads the DOM at once, without the retries of
  // expect.element.
  expect(areas.getByRole('button').elements()).toHaveLength(8);
  await press(/^1 available modules Official Reports/);
  const modules = screen.getByRole('group', { name: 'Official Reports modules' });
  // Comparing the whole list, not searching in it, also proves that a student gets no second
  // report and that this one is view-only.
  expect(
    modules
      .getByRole('button')
      .elements()
      .map(({ textContent }) => textContent),
  ).toEqual([expect.stringMatching(/^View onlySF9 Report Card/)]);

  // The jump leaves the Official Reports branch for a module in another area, as the path checked
  // at the end confirms.
  await jump.selectOptions('Daily Attendance');
  await press(/^Next personal learner input step · 1/);
  // Opening another tab unmounts the flowchart. On return it must still stand at input step 1 of
  // 3, which works because the page, not the explorer, holds the walk.
  await screen.getByRole('tab', { name: 'Agile in Nimbra' }).click();
  await expect.element(screen.getByText('How is work prioritized?')).toBeVisible();
  await screen.getByRole('tab', { name: 'RBAC flowchart' }).click();
  await expect.element(screen.getByText('Personal learner input · 1 of 3')).toBeVisible();
  await press('Remove last branch');
  await press('Remove last branch');
  // Two removals take away the input step and the module, leaving the area as the end of the path;
  // the $ makes sure nothing follows it.
  await expect.element(path).toHaveTextContent(/Student.*Teaching & Attendance$/);
});

test('a module that administrators can’t open has no link to it', async () => {
  const screen = await render(<SystemFlowPage />, { wrapper: MemoryRouter });
  const press = (name: RegExp) => screen.getByRole('button', { name }).click();
  await press(/^Existing account/);
  await press(/^Yes branch/);
  await press(/Parent \/ Guardian/);
  await screen.getByLabelText('Jump to a module').selectOptions('My Children');
  // The steps are pressed in turn because each click must finish before the next button can be
  // relied on.
  for (const step of [1, 2, 3]) await press(new RegExp(`^Next view only step · ${step}`));
  await expect.element(screen.getByText('My Children opens only to parents and guardians.')).toBeVisible();
  await expect.element(screen.getByRole('link', { name: 'Open My Children' })).not.toBeInTheDocument();
});

/**
 * Stands in for the sign-in page and prints the address handed over in the navigation state.
 */
const Address = () => <p>Sign-in, then {useLocation().state.from}</p>;
const Pages = () => useRoutes([...publicDocsRoutes, { path: '/login', element: <Address /> }]);

test('who isn’t signed in comes back after it; a server that is down can be asked again', async () => {
  // BrowserRouter takes its location from the window, so the address has to be set before
  // rendering.
  history.replaceState(null, '', '/documentation/flowchart?x=1');
  const retryInitialization = vi.fn();
  // The cast allows a session with just the fields that a case needs; the spread comes last, so a
  // case can override the defaults.
  const open = (session: Partial<AuthSession>) => (
    <AuthContext value={{ user: null, retryInitialization, ...session } as AuthSession}>
      <BrowserRouter>
        <Pages />
      </BrowserRouter>
    </AuthContext>
  );
  const screen = await render(open({ ready: false }));
  await expect.element(screen.getByText('Loading the Tavrel system flow')).toBeVisible();
  // Rerendering changes the session under the same mounted tree, as happens when initialization
  // fails while the page waits. Ready is still false, so it is the error that brings up the
  // button.
  await screen.rerender(open({ ready: false, initializationError: 'No answer.' }));
  await screen.getByRole('button', { name: 'Try again' }).click();
  expect(retryInitialization).toHaveBeenCalledOnce();
  await screen.rerender(open({ ready: true, authenticated: false }));
  // The query string must survive too, or the reader would return to a different view of the page.
  await expect.element(screen.getByText('Sign-in, then /documentation/flowchart?x=1')).toBeVisible();
});
