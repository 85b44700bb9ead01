/*
 * Drives the settings page in a real browser against a fake server, to see what becomes of typed
 * details when they are saved, refused, read again, left under another tab or about to be
 * abandoned. All but one of the tests begin with `open`, which starts the server before it mounts
 * the page and hands back what a test needs to steer it: addresses that shall fail, the router and
 * the requests so far. A test then works by labels and roles as a person would, and checks either
 * the page or the writes that reached the server.
 */
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { announce } from '@/app/events';
import { digestOf } from '@/app/http/formerValues';
import { startTestServer } from '@/app/http/testServer';
import type { AuthSession } from '@/app/session/types';
import { AuthContext } from '@/app/session/useAuth';
import { openInWorkspace } from '@/app/shell/testWorkspace';
import { ProfileSettingsPage } from './ProfileSettingsPage';

/**
 * A teacher with no subject area of their own and a catalog of one, so a single click on Science
 * is enough to make the areas differ from what is stored.
 */
const profile = {
  id: 5,
  teacher_id: 3,
  profile_type: 'teacher',
  firstname: 'Ana',
  lastname: 'Cruz',
  username: 'ana',
  contact_number: '0911',
  profile_photo_ready: false,
  role: 'subject_teacher',
  student_badges: {},
  auxiliary_designations: [],
  subject_areas: [],
  subject_area_catalog: [{ key: 'science', name: 'Science' }],
};

/**
 * `own` is what every read of the profile returns, so a test that needs another person or post
 * passes a whole record.
 */
async function open(address = '/settings/profile', own: object = profile) {
  // Entries look like 'put /tavrel/profile', with the method in lower case. The set is looked up
  // at each request, so a test can add or clear a failure while the page is open.
  const failing = new Set<string>();
  const server = startTestServer(({ method, url, data }) => {
    if (failing.has(`${method} ${url}`)) return { status: 500, data: { message: 'The server is busy.' } };
    if (method === 'put') {
      // Names are stored without what nobody sees.
      const { middlename } = JSON.parse(data ?? '');
      // 'Santos  Reyes' with two spaces comes back with one, and a write without a middle name
      // gets null. The answer thus differs from what was sent, which shows whether the form goes
      // on from the stored value.
      return { data: { data: { middlename: middlename?.replace(/ +/g, ' ') ?? null } } };
    }
    // The empty answer has neither `latest` nor `reviewed_at`, so the health and program tabs of a
    // teacher keep their marks in these tests.
    return { data: { data: url === '/tavrel/profile' ? own : { history: [], entries: [] } } };
  });
  const session = { refreshPendingApproval: vi.fn() } as unknown as AuthSession;
  const page = (
    <AuthContext value={session}>
      <ProfileSettingsPage />
    </AuthContext>
  );
  const { screen, router } = await openInWorkspace(page, address);
  // Filters anew at each call, so that a check that is polled also sees writes that arrive later.
  const writes = () => server.requests.filter(({ method }) => method === 'put');
  return { screen, router, failing, writes, requests: server.requests };
}

test('what was saved only in part is sent again as a whole', async () => {
  const { screen, failing, writes } = await open();
  // The 3 is the `teacher_id` of the profile. This write follows that of the details, so they are
  // already stored when it fails.
  failing.add('put /tavrel/teacher-subject-areas/3');
  await screen.getByLabelText('Science').click();
  await screen.getByRole('button', { name: 'Save profile' }).click();
  await expect
    .element(screen.getByText(/^Personal details saved, but subject-area tags were not saved/))
    .toHaveTextContent('Retry Save profile. The server is busy.');
  failing.clear();
  await screen.getByRole('button', { name: 'Save profile' }).click();
  await expect.element(screen.getByText('Profile updated in the shared NIMBRA identity.')).toBeVisible();
  // '/tavrel/profile' splits into an empty text, 'tavrel' and 'profile', so the third part names
  // the record. The areas come twice because a failed write does not count as stored.
  expect(writes().map(({ url }) => url.split('/')[2])).toEqual([
    'profile',
    'teacher-subject-areas',
    'profile',
    'teacher-subject-areas',
  ]);
  // Nothing has changed there since.
  await screen.getByRole('button', { name: 'Save profile' }).click();
  // Four writes came before. The fifth is the profile alone, since the areas now equal those last
  // stored.
  await vi.waitFor(() => expect(writes()).toHaveLength(5));
});

test('a certificate that is typed and not added is saved all the same, and so is the next one', async () => {
  const { screen, writes } = await open();
  await screen
    .getByText(/national certificates$|selected$/)
    .first()
    .click();
  const field = screen.getByLabelText('Custom national certificate');
  await field.fill('Tile Setting');
  // The note shows that the text is still only in the field. The test never presses a button to
  // add it, so saving has to pick it up.
  await expect.element(screen.getByText(/^Not added yet/)).toBeVisible();
  await field.fill('Tile Setting NC II');
  await screen.getByRole('button', { name: 'Save profile' }).click();
  await expect.poll(() => JSON.stringify(writes()[0])).toContain('Tile Setting NC II');
  await expect.element(screen.getByText('Profile updated in the shared NIMBRA identity.')).toBeVisible();
  await field.fill('Masonry NC I');
  await screen.getByRole('button', { name: 'Save profile' }).click();
  // The first certificate is part of the value by now, and the second is joined to it with a comma
  // instead of taking its place.
  await expect.poll(() => JSON.stringify(writes()[1])).toContain('Tile Setting NC II, Masonry NC I');
});

test('a second change starts from the first, and what was typed survives another tab', async () => {
  const { screen, writes } = await open();
  const number = screen.getByLabelText('Contact number');
  await number.fill('0922');
  // The two spaces are meant: the server stores one, and the second save must name that value as
  // the former one.
  await screen.getByLabelText('Middle name').fill('Santos  Reyes');
  // An empty row isn’t stored, and is no change that waits.
  await screen.getByRole('button', { name: 'Add another designation' }).click();
  await screen.getByRole('button', { name: 'Save profile' }).click();
  await expect.element(screen.getByText('Profile updated in the shared NIMBRA identity.')).toBeVisible();
  await number.fill('0933');
  await screen.getByRole('tab', { name: 'PTA' }).click();
  // The tab may carry a mark such as 'Needs details' after its label. The pattern allows for it
  // and still leaves out 'Profile picture'.
  await screen.getByRole('tab', { name: /^Profile( Needs|$)/ }).click();
  await expect.element(number).toHaveValue('0933');
  await screen.getByRole('button', { name: 'Save profile' }).click();
  await vi.waitFor(() => expect(writes()).toHaveLength(2));
  // This header of the second write holds digests of the values that the form started from. They
  // must be those of the first save, '0922' and not the '0911' of the opening record, or the
  // server would be told of an outdated state.
  const shown = new URLSearchParams(writes()[1]?.headers.get('X-Former-Values') ?? '');
  expect(shown.get('contact_number')).toBe(digestOf('0922'));
  expect(shown.get('middlename')).toBe(digestOf('Santos Reyes'));
});

test('an office that only the school office can give back is not offered to be given up', async () => {
  // `undefined` keeps the default address, so only the record is replaced.
  const { screen } = await open(undefined, {
    ...profile,
    position: 'Head Teacher III',
    position_options: ['Teacher III'],
    designation: 'Department Head',
    auxiliary_designations: ['Grade 7 Coordinator', 'Research Committee'],
  });
  // The post is missing from `position_options` and is shown nevertheless, because the held value
  // is added to the choices.
  await expect.element(screen.getByLabelText('Position')).toHaveTextContent(/^Head Teacher III$/);
  const designation = screen.getByLabelText('Designation', { exact: true });
  await expect.element(designation).not.toHaveTextContent('No designation');
  await expect.element(screen.getByLabelText('Designation 1')).toBeDisabled();
  await expect.element(screen.getByLabelText('Designation 2')).not.toHaveTextContent('Grade 7 Coordinator');
  // The pattern fits the button of any row, and the check below needs a single match, so it also
  // proves that the coordinator's row has none.
  const removals = screen.getByRole('button', { name: /^Remove designation/ });
  await expect.element(removals).toHaveAccessibleName('Remove designation Research Committee');
  // The school office has ended it meanwhile.
  const errors = { auxiliary_designations: ['Only the school office can appoint a Grade 7 Coordinator.'] };
  // From here on each request is refused with 422. The form then has a problem, upon which the
  // fixed rows are released and the button clicked last can appear.
  startTestServer(() => ({ status: 422, data: { errors } }));
  await screen.getByRole('button', { name: 'Save profile' }).click();
  await screen.getByRole('button', { name: 'Remove designation Grade 7 Coordinator' }).click();
});

test('a profile that cannot be read again leaves on the page what was typed', async () => {
  const { screen, failing } = await open();
  await screen.getByLabelText('Contact number').fill('0922');
  await expect.element(screen.getByText('A number that begins with 09 has 11 digits.')).toBeVisible();
  // Added only after the page has opened, so the first read succeeds and just the repeated one
  // fails.
  failing.add('get /tavrel/profile');
  await screen.getByRole('button', { name: 'Refresh' }).click();
  // The first Refresh only opens a dialog, because something typed is at stake; the one inside it
  // confirms.
  await screen.getByRole('dialog').getByRole('button', { name: 'Refresh' }).click();
  await expect.element(screen.getByText('The server is busy.')).toBeVisible();
  // A failed read does not raise the count of loads in the form's key, so the form is not mounted
  // anew.
  await expect.element(screen.getByLabelText('Contact number')).toHaveValue('0922');
});

test('a dialog that closes without an answer leaves on the page what was typed', async () => {
  const { screen, requests } = await open();
  await screen.getByLabelText('Contact number').fill('0922');
  const before = requests.length;
  announce('nimbra:maybe-saved');
  // Waits until the announcement has led to some request. Otherwise the check below would pass
  // merely because nothing had happened yet.
  await vi.waitFor(() => expect(requests.length).toBeGreaterThan(before));
  // Its forms would begin anew with it.
  expect(requests.slice(before).map(({ url }) => url)).not.toContain('/tavrel/profile');
  await expect.element(screen.getByLabelText('Contact number')).toHaveValue('0922');
});

test('a link to a tab leads there from the page itself', async () => {
  const { screen, router } = await open('/settings/profile?tab=pta');
  await expect.element(screen.getByRole('tab', { name: 'PTA' })).toHaveAttribute('aria-selected', 'true');
  // The page is already mounted here, so the tab has to follow the new location and not just the
  // address it began with.
  await router.navigate('/settings/profile?tab=photo');
  await expect.element(screen.getByRole('button', { name: 'Choose picture' })).toBeVisible();
});

test('details that were typed and not saved are not left behind unasked', async () => {
  const { screen, router } = await open();
  await screen.getByLabelText('Contact number').fill('0922');
  // The page holds this back with a question, and Cancel means to stay.
  void router.navigate('/elsewhere');
  await screen.getByRole('button', { name: 'Cancel' }).click();
  await expect.element(screen.getByLabelText('Contact number')).toHaveValue('0922');
});

// Each row gives the tab's full name, a field's label and the text to type. 'Needs details'
// belongs to the name because the fake server knows no measurement.
test.each([
  ['Password & security', 'Current password', 'an old secret'],
  ['Health records Needs details', 'Height (cm)', '160'],
])(
  'what was typed under “%s” stays while another tab is open, and is not left behind unasked',
  async (tab, label, typed) => {
    const { screen, router } = await open();
    await screen.getByRole('tab', { name: tab }).click();
    const field = screen.getByLabelText(label);
    await field.fill(typed);
    await screen.getByRole('tab', { name: 'PTA' }).click();
    // Leaving is tried while the PTA tab is open, so the question must also count what is typed
    // under a tab that is out of sight.
    void router.navigate('/elsewhere');
    await screen.getByRole('button', { name: 'Cancel' }).click();
    await screen.getByRole('tab', { name: tab }).click();
    // A number field reports its value as a number, so '160' is compared as 160, while the
    // password stays text.
    await expect.element(field).toHaveValue(label.startsWith('Height') ? Number(typed) : typed);
  },
);

test('a saved measurement stands in its form, and nothing is asked on leaving', async () => {
  const { screen, router } = await open('/settings/profile?tab=health');
  await screen.getByLabelText('Height (cm)').fill('160');
  await screen.getByLabelText('Weight (kg)').fill('55');
  await screen.getByRole('button', { name: 'Save measurement' }).click();
  await expect.element(screen.getByText(/^Health measurement saved/)).toBeVisible();
  void router.navigate('/elsewhere');
  // Getting there without answering anything shows that the saved measurement no longer counts as
  // unsaved.
  await expect.element(screen.getByText('Another page')).toBeVisible();
});

test('parents whom a learner has begun to name are still there after a look at another tab', async () => {
  // The family tab exists for learners only, so the teacher's record is turned into one of a
  // learner.
  const learner = { ...profile, profile_type: 'student', student_id: 9, school_id: 1, school_year_id: 3 };
  const badges = { class_officers: [], beadles: [] };
  startTestServer(({ url }) => ({
    data: { data: url === '/tavrel/profile' ? { ...learner, student_badges: badges } : {} },
  }));
  const page = (
    <AuthContext value={{ refreshPendingApproval: vi.fn() } as unknown as AuthSession}>
      <ProfileSettingsPage />
    </AuthContext>
  );
  const { screen } = await openInWorkspace(page, '/settings/profile?tab=family');
  const surname = screen.getByLabelText('Current or married surname');
  await surname.fill('Peña');
  await screen.getByRole('tab', { name: 'PTA' }).click();
  await expect.element(surname).not.toBeVisible();
  await screen.getByRole('tab', { name: 'Family tree' }).click();
  await expect.element(surname).toHaveValue('Peña');
});

test('nothing that is reached by keys lies behind the bar of the save button', async () => {
  // A fixed size keeps the place of the bar, and what scrolls behind it, the same on each run.
  await page.viewport(1280, 720);
  const { screen } = await open();
  await screen.getByLabelText('First name').click();
  const bar = screen.getByRole('button', { name: 'Save profile' }).element().parentElement as Element;
  const passed = new Set<string>();
  // Tabs onward until the focus enters the bar. Before that, the lower edge of each focused
  // element must not lie below the bar's upper edge.
  while (!bar.contains(document.activeElement)) {
    const { bottom = 0 } = document.activeElement?.getBoundingClientRect() ?? {};
    expect(bottom).toBeLessThanOrEqual(bar.getBoundingClientRect().top);
    passed.add(document.activeElement?.textContent ?? '');
    await userEvent.tab();
  }
  // Proves that the walk really went through the form, since a loop that ended early would have
  // checked next to nothing.
  expect([...passed]).toContain('Select national certificates');
});
