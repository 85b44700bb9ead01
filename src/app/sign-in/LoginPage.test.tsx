/*
 * Drives the sign-in page in a browser against a session made of stubs. Each test passes the
 * session fields it cares about through AuthContext, so it decides how a login is answered, while
 * the page, its forms and its dialogs are the ones users get. The open helper mounts the page in a
 * memory router beside a catch-all route that prints where a redirect ended. Storage is prepared
 * before each test so that neither the privacy notice nor the install offer covers the form.
 */
import { MemoryRouter, Route, Routes, useLocation } from 'react-router';
import { beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { apiClient, setAuthToken } from '@/app/http/apiClient';
import { RequestError } from '@/app/http/send';
import { writeInstallChoice } from '@/app/install/installChoice';
import { readSnapshot, saveSnapshot } from '@/app/offline/snapshots';
import { rememberLeftPage } from '@/app/saving/farewell';
import type { AuthGate, AuthSession } from '@/app/session/types';
import { AuthContext } from '@/app/session/useAuth';
import { LoginPage } from './LoginPage';

/**
 * This pair must match what the page takes as an acknowledged notice. With another version stored
 * the notice opens by itself, as a test below shows.
 */
const noticeKey = 'nimbra_tavrel_privacy_notice';
const noticeVersion = 'tavrel-ra10173-2026-09';

/**
 * Builds the extra step that a login answer may carry. privacyRequired follows from the type, but
 * passwordRequired has to be asked for: gate('password', true) brings the password fields,
 * gate('privacy') the consent alone.
 */
const gate = (type: AuthGate['type'], passwordRequired = false): AuthGate => ({
  type,
  message: 'Another step is needed.',
  actionUrl: null,
  challenge: 'challenge-1',
  expiresAt: null,
  passwordRequired,
  privacyRequired: type === 'privacy',
  user: { name: 'Amihan Reyes' },
});

/**
 * The starting point that each test overrides in part: the session has been checked and nobody is
 * signed in.
 */
const signedOut = { ready: true, authenticated: false, initializationError: '' };

/**
 * Takes the place of whatever page follows the login. It prints path, query and router state, so
 * '/attendance?day=1 null' also proves that the state of the login entry was not carried along. An
 * output element has the role status, by which one test finds it.
 */
function Place() {
  const { pathname, search, state } = useLocation();
  return <output>{`${pathname}${search} ${JSON.stringify(state)}`}</output>;
}

function open(
  session: Partial<AuthSession>,
  entry: string | { pathname: string; state: unknown } = '/login',
) {
  // Rerendering a tree of the same shape keeps the state of the page and the router's location,
  // and changes the session alone. That is how become imitates a login that has just succeeded.
  const tree = (now: Partial<AuthSession>) => (
    <AuthContext value={{ ...signedOut, ...now } as AuthSession}>
      <MemoryRouter initialEntries={[entry]}>
        <Routes>
          <Route path="/login" element={<LoginPage />} />
          <Route path="*" element={<Place />} />
        </Routes>
      </MemoryRouter>
    </AuthContext>
  );
  return render(tree(session)).then((view) => ({
    become: (now: Partial<AuthSession>) => view.rerender(tree(now)),
  }));
}

const button = (name: string) => page.getByRole('button', { name });

/**
 * Submits the form without waiting for an outcome; the assertions after it poll for what the
 * stubbed login brings about.
 */
async function signIn() {
  await page.getByLabelText('Username or email address').fill('amihan');
  await page.getByRole('textbox', { name: 'Password', exact: true }).fill('secret-1');
  await button('Sign in securely').click();
}

// Browser storage outlives a single test, so what one leaves behind would otherwise reach the
// next.
beforeEach(() => {
  sessionStorage.clear();
  localStorage.setItem(noticeKey, noticeVersion);
  // On a busy machine the offer would come in the middle of a test.
  writeInstallChoice('later');
  // Each GET gets this answer unless a test overrides it, so no test needs a running server.
  vi.spyOn(apiClient, 'get').mockResolvedValue({
    status: 200,
    data: { data: { enabled: false, client_id: '' } },
  });
});

test('signs in, one step at a time, and returns to the page that sent the user here', async () => {
  // This promise never settles, which holds the page in its busy state for as long as the test
  // needs it.
  const login = vi.fn(() => new Promise<never>(() => {}));
  const { become } = await open({ login }, { pathname: '/login', state: { from: '/attendance?day=1' } });
  await expect.element(page.getByLabelText('Username or email address')).toHaveFocus();
  await signIn();
  expect(login).toHaveBeenCalledWith({ identifier: 'amihan', password: 'secret-1', remember: false });

  // Force skips the check that the button can take a click, so a second click and the Enter key
  // are really tried while the first login is still running.
  await button('Signing in…').click({ force: true });
  await userEvent.keyboard('{Enter}');
  expect(login).toHaveBeenCalledTimes(1);

  // The login itself has not resolved, yet the page moves on: the redirect depends on the session
  // and not on the answer to the form.
  await become({ login, authenticated: true });
  await expect.element(page.getByText('/attendance?day=1 null')).toBeVisible();
});

// The remembered page belongs to account 9. Account 9 returns to it, account 4 is led to the start
// page instead, and account 4 still reaches '/payments' because that is not the page the other
// account left.
test.each([
  [9, '/family/children', '/family/children null'],
  [4, '/family/children', '/ null'],
  [4, '/payments', '/payments null'],
])('after a session that ended, account %i, sent here by %s, goes on at %s', async (id, from, place) => {
  // The page is remembered with a query while the address that sends the user here has none. The
  // second row therefore also shows that the two match without an equal query.
  rememberLeftPage('/family/children?school_year_id=2', 9);
  const { become } = await open({}, { pathname: '/login', state: { from } });
  await become({ authenticated: true, user: { id } });
  await expect.element(page.getByText(place, { exact: true })).toBeVisible();
});

test('a refusal is told beside the form, which keeps what was typed', async () => {
  await open({ login: async () => ({ ok: false, message: 'The password is incorrect.' }) });
  await signIn();
  await expect.element(page.getByRole('alert')).toHaveTextContent('The password is incorrect.');
  await expect.element(page.getByLabelText('Username or email address')).toHaveValue('amihan');
  await expect.element(button('Sign in securely')).toBeEnabled();
});

test('asks for the code, and a wrong one is still told after going back', async () => {
  const completeMfa = vi.fn<AuthSession['completeMfa']>(async () => ({ ok: false, message: 'Wrong code.' }));
  await open({ login: async () => ({ ok: false, message: '', gate: gate('mfa') }), completeMfa });
  await signIn();
  await expect.element(page.getByRole('heading', { name: 'Verify your account' })).toBeVisible();
  await expect.element(page.getByLabelText('Authenticator or backup code')).toHaveFocus();
  // Typing without choosing a field relies on the focus checked just above, and Enter submits the
  // form.
  await userEvent.keyboard('123456{Enter}');
  expect(completeMfa).toHaveBeenCalledWith({ challenge: 'challenge-1', code: '123456', remember: false });
  await expect.element(page.getByRole('alert')).toHaveTextContent('Wrong code.');
  await button('Back to sign in').click();
  await expect.element(button('Sign in securely')).toBeVisible();
  // Outside a first login the page itself shows the message, not the code form, so it remains
  // after that form is gone.
  await expect.element(page.getByRole('alert')).toHaveTextContent('Wrong code.');
});

test('the first login takes equal passwords of 8 characters and the consent', async () => {
  const completeFirstLogin = vi.fn<AuthSession['completeFirstLogin']>(async () => ({
    ok: false,
    message: 'No.',
  }));
  await open({
    login: async () => ({ ok: false, message: '', gate: gate('password', true) }),
    completeFirstLogin,
  });
  await signIn();
  await expect.element(page.getByText('Protect Amihan Reyes before opening school records.')).toBeVisible();
  const save = button('Save and continue');
  const [password, confirmation] = [
    page.getByLabelText('New password', { exact: true }),
    page.getByLabelText('Confirm'),
  ];

  await page.getByRole('checkbox').click();
  // The entries differ in their last character, so the button stays disabled although the consent
  // is given.
  await password.fill('seven-7');
  await confirmation.fill('seven-8');
  await expect.element(save).toBeDisabled();
  // Now the entries are equal and the button can be clicked, but seven characters are fewer than
  // the required eight, so the submit must not reach the session.
  await confirmation.fill('seven-7');
  await save.click();
  expect(completeFirstLogin).not.toHaveBeenCalled();

  await password.fill('eight-88');
  await confirmation.fill('eight-88');
  await save.click();
  expect(completeFirstLogin).toHaveBeenCalledWith({
    challenge: 'challenge-1',
    password: 'eight-88',
    passwordConfirmation: 'eight-88',
    acceptPrivacy: true,
    remember: false,
  });
  await expect.element(page.getByRole('alert')).toHaveTextContent('No.');
  // Unlike a wrong code, a refusal of the first login must not follow the user back to the
  // credentials.
  await button('Back to sign in').click();
  await expect.element(page.getByRole('alert')).not.toBeInTheDocument();
});

test('the link in an e-mail leads to the choice of a new password', async () => {
  const completeFirstLogin = vi.fn<AuthSession['completeFirstLogin']>(async () => ({
    ok: false,
    message: 'No.',
  }));
  // No login takes place here. The fragment alone opens the first-login step, and its value must
  // arrive as the challenge.
  await open({ completeFirstLogin }, '/login#password=mailed-1');
  await page.getByLabelText('New password', { exact: true }).fill('eight-88');
  await page.getByLabelText('Confirm').fill('eight-88');
  await page.getByRole('checkbox').click();
  await button('Save and continue').click();
  expect(completeFirstLogin).toHaveBeenCalledWith(expect.objectContaining({ challenge: 'mailed-1' }));
});

test('the link in an e-mail does not open the records of whoever is signed in', async () => {
  // The account has two work modes, yet the page may name the person and must not go on to their
  // functions.
  const work_modes = ['Class Adviser', 'Librarian'].map((label) => ({ key: label, label }));
  const user = { id: 5, name: 'Amihan Reyes', work_modes } as AuthSession['user'];
  await open({ authenticated: true, user }, '/login#password=mailed-1');
  await expect.element(page.getByText('Amihan Reyes is signed in on this device')).toBeVisible();
  await expect.element(page.getByText(/your functions/)).not.toBeInTheDocument();
  await page.getByRole('link').click();
  await expect.element(page.getByRole('status')).toHaveTextContent('/ null');
});

test('the consent in the notice and in the form is one, and is not handed on to the next person', async () => {
  await open({ login: async () => ({ ok: false, message: '', gate: gate('privacy') }) });
  await signIn();
  await button('Review the Nimbra privacy notice').click();
  const notice = page.getByRole('dialog', { name: 'Data Privacy Notice' });
  const accept = notice.getByRole('button', { name: 'I understand & accept' });
  await expect.element(accept).toBeDisabled();
  // Escape must not close the notice while it asks for consent; the next line still finds the
  // checkbox inside it.
  await userEvent.keyboard('{Escape}');
  await notice.getByRole('checkbox').click();
  await accept.click();
  await expect.element(notice).not.toBeInTheDocument();
  // The box in the form was never clicked. It is checked because the form and the notice show the
  // same value.
  await expect.element(page.getByRole('checkbox')).toBeChecked();
  await expect.element(button('Save and continue')).toBeEnabled();

  await button('Back to sign in').click();
  // The credentials are still filled in after going back, so one click signs in again. The consent
  // must have been cleared in between.
  await button('Sign in securely').click();
  await expect.element(page.getByRole('checkbox')).not.toBeChecked();
});

test('the notice opens by itself until this device has seen its present version', async () => {
  localStorage.setItem(noticeKey, 'tavrel-ra10173-2025-01');
  await open({});
  const notice = page.getByRole('dialog', { name: 'Data Privacy Notice' });
  await expect.element(notice).toBeVisible();
  await userEvent.keyboard('{Escape}');
  await expect.element(notice).not.toBeInTheDocument();
  // Closing with Escape counts as having seen the notice, so the present version replaces the
  // older one.
  expect(localStorage.getItem(noticeKey)).toBe(noticeVersion);

  await button('Open data privacy notice').click();
  await expect.element(notice).toBeVisible();
});

test('a session that could not be restored is no empty form', async () => {
  const retryInitialization = vi.fn();
  await open({ ready: false, initializationError: 'The service is away.', retryInitialization });
  await expect.element(page.getByText('The service is away.')).toBeVisible();
  await expect.element(page.getByLabelText('Username or email address')).not.toBeInTheDocument();
  await button('Try again').click();
  expect(retryInitialization).toHaveBeenCalledOnce();
});

test('the guide shows the steps of a payment without their explanations', async () => {
  await open({});
  await page.getByText('First time signing in? View account guide').click();
  await expect.element(page.getByText('F = Father, M = Mother, G = Guardian')).toBeVisible();
  const steps = page.getByRole('region', { name: 'Parent and guardian payment tutorial' });
  // Polled because the guide is fetched after the panel opens and is not there at once.
  await expect.poll(() => steps.getByRole('listitem').all().length).toBe(6);
  await expect.element(steps.getByText('Use F, M, or G plus')).not.toBeInTheDocument();
});

test('copies that somebody left on this computer go once the school answers, and not before', async () => {
  // The copy is saved while a token is set and the token is then dropped, which leaves the data
  // behind with nobody signed in.
  setAuthToken('token-5');
  await saveSnapshot('sf2', 5, 'May', {});
  setAuthToken(null);
  // Rejects the first request alone. Later ones fall back to the answer set before each test, so
  // the try after the online event succeeds.
  vi.mocked(apiClient.get).mockRejectedValueOnce(new RequestError('The server could not be reached.'));
  await open({});
  await expect.element(page.getByText(/Unable to reach the Nimbra service/)).toBeVisible();
  // That nothing was deleted cannot be polled for, so a short wait gives an early deletion time to
  // show itself.
  await new Promise((resolve) => setTimeout(resolve, 100));
  expect(await readSnapshot('sf2', 5, 'May')).not.toBeNull();
  window.dispatchEvent(new Event('online'));
  await expect.poll(() => readSnapshot('sf2', 5, 'May')).toBeNull();
});
