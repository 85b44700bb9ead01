/*
 * Runs the registration page in a memory router, against a replaced `fetch`, a test server and a
 * partial session. `open` sets all this up and returns the handles that the tests act on. The
 * tests follow a change from staff to learner, a list that fails to load, a registration that
 * began with Google, and the privacy notice inside another app.
 */
import { createMemoryRouter, type InitialEntry, RouterProvider } from 'react-router';
import { afterEach, expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import { startTestServer } from '@/app/http/testServer';
import type { AuthSession } from '@/app/session/types';
import { AuthContext } from '@/app/session/useAuth';
import { RegistrationPage } from './RegistrationPage';

// Undoes the spies on `fetch` and the user agent, so a later test does not run as if inside
// another app.
afterEach(() => void vi.restoreAllMocks());

const options = {
  districts: [{ id: 4, name: 'Maliwanag' }],
  positions: ['Teacher I'],
  designations: [],
  school_year: { id: 2, year_label: '2026-2027' },
};

/**
 * The session is cast, so a test passes only the methods that its path calls.
 */
async function open(entry: InitialEntry, session: Partial<AuthSession> = {}) {
  // Builds a new response for each call, because a response body can be read only once.
  vi.spyOn(window, 'fetch').mockImplementation(async () => Response.json({ data: options }));
  const server = startTestServer(({ url, method }) => {
    if (url === '/catalog/schools')
      return { data: { data: { schools: [{ id: 1, name: 'National High' }] } } };
    // Every GET other than the schools gets the sections, and other methods get an empty success.
    // A further list would need its own branch above this one.
    if (method === 'get') {
      return { data: { data: { sections: [{ id: 8, grade_name: 'Grade 7', section_name: 'Rosal' }] } } };
    }
    return { data: {} };
  });
  // The second route gives the page somewhere to go, so that leaving it can be seen.
  const router = createMemoryRouter(
    [
      { path: '/register/:type', element: <RegistrationPage /> },
      { path: '/', element: <p>Start page</p> },
    ],
    { initialEntries: [entry] },
  );
  const screen = await render(
    <AuthContext value={session as AuthSession}>
      <RouterProvider router={router} />
    </AuthContext>,
  );
  // Fills all that a learner needs except the name, which each test brings in its own way. It may
  // use `submit` from below, because it runs only after `open` has returned.
  async function fillLearner() {
    // Typed with hyphens on purpose; the tests expect the 12 digits alone.
    await screen.getByLabelText('LRN').fill('1082-2120-0001');
    await screen.getByLabelText('Sex').selectOptions('F');
    await screen.getByLabelText('Birthdate').fill('2014-02-03');
    await screen.getByLabelText('District').selectOptions('4');
    await screen.getByRole('combobox', { name: 'School' }).selectOptions('1');
    await screen.getByLabelText('Current class').selectOptions('8');
    // With the checkbox still empty, the form must not be ready to send.
    await expect.element(submit).toBeDisabled();
    await screen.getByRole('checkbox').click();
  }
  const submit = screen.getByRole('button', { name: 'Submit for approval' });
  return { screen, server, submit, fillLearner };
}

test('a learner who began as staff keeps the name, and sends no password', async () => {
  const { screen, server, submit, fillLearner } = await open('/register/teacher');
  await screen.getByLabelText('First name').fill('Amihan');
  await screen.getByLabelText('Last name').fill('Reyes');
  await screen.getByRole('textbox', { name: 'Password', exact: true }).fill('lihim-2026');
  // Both types share one route, so the names typed as staff are expected to remain.
  await screen.getByRole('link', { name: 'Student' }).click();

  await fillLearner();
  await submit.click();
  await expect.element(screen.getByText('Registration submitted.')).toBeVisible();
  // The password typed as staff must arrive empty. The section is the text "8", not the number
  // from the list.
  expect(JSON.parse(server.requests.at(-1)?.data ?? '')).toMatchObject({
    lrn: '108221200001',
    firstname: 'Amihan',
    section_id: '8',
    password: '',
  });
});

test('a list that did not come is asked for again, without choosing anew', async () => {
  const { screen, server } = await open('/register/student');
  // Keeps the working answer, to put it back before the second attempt.
  const { answer } = server;
  server.answer = () => 'unreachable';
  await screen.getByLabelText('District').selectOptions('4');
  const again = screen.getByRole('button', { name: 'Try again' });
  await expect.element(again).toBeVisible();
  server.answer = answer;
  await again.click();
  // The district is not selected again: that the school can be chosen shows that the first choice
  // was kept.
  await screen.getByRole('combobox', { name: 'School' }).selectOptions('1');
  await expect.element(again).not.toBeInTheDocument();
});

test('who comes by a Google sign-in registers with it, and waits in the session that it opens', async () => {
  const refusal = { lrn: 'Ask your school about this LRN.' };
  // The first call is refused with a message for one field, and later calls succeed.
  const registerGoogleStudent = vi
    .fn<AuthSession['registerGoogleStudent']>()
    .mockResolvedValueOnce({ ok: false, message: refusal.lrn, refused: refusal })
    .mockResolvedValue({ ok: true, user: { id: 9 } });
  const googleRegistration = {
    credential: 'c-1',
    firstname: 'Bea',
    lastname: 'Ramos',
    email: 'bea@x.example',
  };
  // The Google details travel in the router's state, not in the address.
  const entry = { pathname: '/register/student', state: { googleRegistration } };
  const { screen, submit, fillLearner } = await open(entry, { registerGoogleStudent });
  await fillLearner();
  await submit.click();
  // The refusal must be tied to the LRN input itself, not merely stand somewhere on the page.
  await expect.element(screen.getByLabelText('LRN')).toHaveAccessibleDescription(/Ask your school/);
  await submit.click();
  await expect.element(screen.getByText('Start page')).toBeVisible();
  // No name was typed in this test, so the names sent can only be those that came with the Google
  // details.
  expect(registerGoogleStudent).toHaveBeenLastCalledWith(
    expect.objectContaining({ ...googleRegistration, lrn: '108221200001', section_id: '8' }),
  );
});

test('inside another Android app the privacy notice opens above what was typed', async () => {
  // The "wv" in the user agent marks an Android WebView.
  vi.spyOn(navigator, 'userAgent', 'get').mockReturnValue('Mozilla/5.0 (Linux; Android 13; SM-A135F; wv)');
  const { screen } = await open('/register/student');
  await screen.getByLabelText('First name').fill('Amihan');
  await screen.getByRole('link', { name: 'Nimbra privacy notice' }).click();
  await screen.getByRole('button', { name: 'I understand & accept' }).click();
  await expect.element(screen.getByRole('dialog')).not.toBeInTheDocument();
  // The name survives only if the notice opened over the form instead of replacing the page.
  await expect.element(screen.getByLabelText('First name')).toHaveValue('Amihan');
});
