/*
 * Plays the account page against a test server that answers from one shared directory, and follows
 * what an administrator does up to the request that is sent or the message that is read. The tests
 * cover editing with its conflicts, warnings and name question, then the approval of
 * registrations, and last the closing of accounts. Each one starts its own server and varies the
 * shared records by spreading them, so the constants themselves must stay unchanged.
 */
import { expect, test } from 'vitest';
import { startTestServer } from '@/app/http/testServer';
import { openInWorkspace } from '@/app/shell/testWorkspace';
import { AccountManagementPage } from './AccountManagementPage';
import type { AccountDirectory, AccountRecord, RegistrationRequest } from './records';

/**
 * The record that the tests edit, copy or deactivate. It is somebody else's account and may be
 * edited, which the buttons that the tests look for depend on.
 */
const nurse: AccountRecord = {
  id: 9,
  username: 'cherry',
  email: null,
  full_name: 'Cherry Gatchalian',
  firstname: 'Cherry',
  middlename: null,
  lastname: 'Gatchalian',
  suffix: null,
  role: 'nurse',
  roles: ['nurse'],
  role_label: 'School Nurse',
  role_lock: '',
  identity_type: 'staff',
  school_id: 1,
  school_name: 'Maliwanag',
  is_active: true,
  left: null,
  position: null,
  grade_level_ids: [],
  section_ids: [],
  sso_provider: null,
  sso_status: null,
  photo_type: 'account',
  photo_id: 9,
  profile_photo_ready: false,
  is_own: false,
  can_edit: true,
};
/**
 * Three roles can be assigned and one can't, so that the first test has one to choose, one for a
 * colleague to have saved meanwhile, and one that must not be offered.
 */
const directory: AccountDirectory = {
  items: [nurse],
  pagination: { current_page: 1, last_page: 1, per_page: 25, total: 1 },
  registration_requests: [],
  roles: [
    { slug: 'nurse', label: 'School Nurse', assignable: true },
    { slug: 'registrar', label: 'Registrar', assignable: true },
    { slug: 'librarian', label: 'Librarian', assignable: true },
    { slug: 'superadmin', label: 'Superadministrator', assignable: false },
  ],
  schools: [{ id: 1, name: 'Maliwanag' }],
  grade_levels: [],
  sections: [],
  school_year_id: 3,
  summary: { total: 1, active: 1, inactive: 0, pending_registrations: 0 },
  permissions: { can_manage_accounts: true, can_reset_passwords: true },
};

test('a list that did not come is no empty school, and a colleague’s change of the same role is shown', async () => {
  let reachable = false;
  // Reads `reachable` at each request, so the page first meets an error and then, after the
  // switch, a full list without a second server.
  const server = startTestServer(({ method }) => {
    if (!reachable) return { status: 500 };
    if (method !== 'put') return { data: { data: directory } };
    // The role comes with the list of roles that follows from it. Both are in conflict, and taking
    // over the colleague's role has to settle both.
    const conflicts = {
      role: { stored: 'registrar', sent: 'librarian' },
      roles: { stored: ['registrar'], sent: ['librarian'] },
    };
    return { status: 409, data: { message: 'Someone else has changed the same details.', conflicts } };
  });
  const { screen } = await openInWorkspace(<AccountManagementPage />, '/settings/accounts', {
    access: { canManageAccounts: true },
  });
  await expect.element(screen.getByRole('alert')).toBeVisible();
  // Switched before the click, since the click sets off the next request.
  reachable = true;
  await screen.getByRole('button', { name: 'Try again' }).click();

  await screen.getByRole('button', { name: 'Edit account and name for Cherry Gatchalian' }).click();
  const role = screen.getByRole('dialog').getByLabelText('Primary role');
  expect(role.element().textContent).not.toContain('Superadministrator');
  await role.selectOptions('librarian');
  await screen.getByRole('button', { name: 'Save account' }).click();
  await expect.element(screen.getByText('Someone else saved “Registrar”.')).toBeVisible();
  // Looks at the latest request anew with each call, so the same helper serves both saves. The
  // server refuses every put, and what counts here is the body that was sent.
  const sent = () => JSON.parse(server.requests.at(-1)?.data ?? '');
  expect(sent()).toMatchObject({ role: 'librarian', roles: ['librarian'], email: null });
  await screen.getByRole('button', { name: 'Use this' }).click();
  await screen.getByRole('button', { name: 'Save account' }).click();
  // Polled because nothing on the page is awaited after the second click. The first choice,
  // "librarian", must have gone from both fields.
  await expect.poll(sent).toMatchObject({ role: 'registrar', roles: ['registrar'] });
});

test('an account that opens no child is added with a warning that says why', async () => {
  let opened: object | null = null;
  const none = { opens: false, text: 'It opens no record yet. The parent on record is called Ana Uy.' };
  // `opened` is read when a put comes in, so assigning it between two saves changes the answer to
  // the second one.
  startTestServer(({ method }) => ({ data: { data: method === 'put' ? opened : directory } }));
  const { screen } = await openInWorkspace(<AccountManagementPage />, '/settings/accounts', {
    access: { canManageAccounts: true },
  });
  // Waits until the dialog has gone, or else the next call could look for its fields while the
  // earlier form is still open. Only the last name changes, and these saves go through without the
  // question that the next test answers.
  const rename = async (lastname: string) => {
    await screen.getByRole('button', { name: 'Edit account and name for Cherry Gatchalian' }).click();
    await screen.getByLabelText('Last name').fill(lastname);
    await screen.getByRole('button', { name: 'Save account' }).click();
    await expect.element(screen.getByRole('dialog')).not.toBeInTheDocument();
  };
  await rename('Uy');
  await expect.element(screen.getByText('Account identity and access updated.')).toBeVisible();
  // The plain success comes first: with null for `opened` there must be no alert, which shows that
  // the one below comes from the second answer.
  expect(screen.getByRole('alert').elements()).toEqual([]);
  opened = none;
  await rename('Uyy');
  await expect.element(screen.getByRole('alert')).toHaveTextContent(none.text);
});

// First and last name change together here, which brings up the question about the past of the
// account.
test('an account that passes to somebody else takes the past along, as its form asks before', async () => {
  const server = startTestServer(({ method }) => ({ data: { data: method === 'put' ? null : directory } }));
  const { screen } = await openInWorkspace(<AccountManagementPage />, '/settings/accounts', {
    access: { canManageAccounts: true },
  });
  await screen.getByRole('button', { name: 'Edit account and name for Cherry Gatchalian' }).click();
  await screen.getByLabelText('First name').fill('Jose');
  await screen.getByLabelText('Last name').fill('Lim');
  // Counts the puts alone, as the page's own readings go to the same server.
  const sent = () => server.requests.filter(({ method }) => method === 'put').length;
  const question = screen.getByText(
    'All that Cherry Gatchalian has done, also on receipts, will bear the new name. Somebody else gets a new account.',
  );
  // Cancel comes first: nothing may be sent then, and the second round saves without filling in
  // the names again, so the draft must have outlived the question. The count goes from 0 to 1.
  for (const [answer, count] of [
    ['Cancel', 0],
    ['Continue', 1],
  ] as const) {
    await screen.getByRole('button', { name: 'Save account' }).click();
    await expect.element(question).toBeVisible();
    await screen
      .getByRole('dialog', { name: 'Confirm action' })
      .getByRole('button', { name: answer })
      .click();
    await expect.element(question).not.toBeInTheDocument();
    await expect.poll(sent).toBe(count);
  }
});

// The search word is the old last name, which the corrected account no longer bears. The page
// therefore has to search for the new name, or the account would vanish from the list that was
// just worked on.
test('who corrects the account that they searched for goes on seeing it', async () => {
  startTestServer(({ method }) => ({ data: { data: method === 'put' ? null : directory } }));
  const address = '/settings/accounts?q=gatchalian';
  const { screen, router } = await openInWorkspace(<AccountManagementPage />, address, {
    access: { canManageAccounts: true },
  });
  await screen.getByRole('button', { name: 'Edit account and name for Cherry Gatchalian' }).click();
  await screen.getByLabelText('Last name').fill('Uy');
  await screen.getByRole('button', { name: 'Save account' }).click();
  // This is "Uy, Cherry" as a query writes it: %2C is the comma and the plus sign the space.
  await expect.poll(() => router.state.location.search).toBe('?q=Uy%2C+Cherry');
});

/**
 * A request that is tied to no learner yet, with one likely match whose LRN differs from the
 * username given. The tests below turn it into other cases by setting student_id and emptying
 * likely_learners.
 */
const registration: RegistrationRequest = {
  id: 4,
  request_type: 'student',
  display_type: 'New learner registration',
  student_id: null,
  selfie_ready: false,
  full_name: 'Ana Cruz',
  username: '108999000077',
  section_name: 'Grade 7 Sampaguita',
  from_section_name: null,
  school_name: 'Maliwanag',
  created_at: '2026-10-06T01:05:00Z',
  sso_provider: null,
  request_data: {},
  opens: null,
  enrolls_again: false,
  stays_in_class: false,
  likely_learners: [
    {
      id: 12,
      full_name: 'Ana M. Cruz',
      section_name: 'Grade 7 Sampaguita',
      lrn: '108221200017',
      enrolls_again: false,
    },
  ],
  namesakes: [],
  applicant_note: null,
  reads_note: { approved: false, rejected: false },
};

test('a learner with a mistyped LRN is approved once it is said who that is', async () => {
  // A post is the decision and gets a message; whatever else is asked for gets the directory with
  // the one request in it.
  const server = startTestServer(({ method }) =>
    method === 'post'
      ? { data: { message: 'Ana Cruz can sign in now.' } }
      : { data: { data: { ...directory, registration_requests: [registration] } } },
  );
  const { screen } = await openInWorkspace(<AccountManagementPage />, '/settings/accounts');
  await screen.getByRole('button', { name: 'Approve Ana Cruz' }).click();
  const approve = screen.getByRole('button', { name: 'Approve registration' });
  // As long as no learner is chosen the approval stays locked, and it opens with the radio button
  // that names the LRN.
  await expect.element(approve).toBeDisabled();
  await expect.element(screen.getByText('It doesn’t reach Ana Cruz')).toBeVisible();
  await screen.getByRole('radio', { name: /LRN 108221200017/ }).click();
  await approve.click();
  await expect.element(screen.getByText('Ana Cruz can sign in now.')).toBeVisible();
  const sent = server.requests.find(({ method }) => method === 'post');
  // Compared as a whole, so no further field may be sent. The learner goes out as the text "12",
  // though the record has the number 12.
  expect(JSON.parse(sent?.data ?? '')).toEqual({ decision: 'approved', review_note: null, learner: '12' });
});

test('who approves a learner whom the office has put into another class reads that she stays there', async () => {
  // With a student_id and no likely learners there is nobody to choose. What is left is the
  // difference between the class asked for, Sampaguita, and the class that she is in, Rosal.
  const placed = {
    ...registration,
    ...{ student_id: 12, likely_learners: [], from_section_name: 'Grade 7 Rosal', stays_in_class: true },
  };
  startTestServer(() => ({ data: { data: { ...directory, registration_requests: [placed] } } }));
  const { screen } = await openInWorkspace(<AccountManagementPage />, '/settings/accounts');
  const said = 'Approval opens the account, and leaves Ana Cruz in Grade 7 Rosal';
  // Looked for before the dialog opens, so the list itself has to say it. The same sentence is
  // then expected within the dialog, where the decision is made.
  await expect.element(screen.getByText(said)).toBeVisible();
  await screen.getByRole('button', { name: 'Approve Ana Cruz' }).click();
  await expect.element(screen.getByRole('dialog').getByText(said)).toBeVisible();
});

test('who approves a learner reads whose LRN it is, and that they had left', async () => {
  // The name on record is Bea's while the request says Ana Cruz, which other_firstname marks. The
  // dialog must name the owner of the LRN, not the applicant.
  const opens = { full_name: 'Bea M. Cruz', email: null, other_firstname: true, other_email: false };
  const sister = { ...registration, student_id: 12, likely_learners: [], opens, enrolls_again: true };
  const message = 'This was changed meanwhile.';
  startTestServer(({ method }) =>
    method === 'post'
      ? { status: 409, data: { message } }
      : { data: { data: { ...directory, registration_requests: [sister] } } },
  );
  const { screen } = await openInWorkspace(<AccountManagementPage />, '/settings/accounts');
  await screen.getByRole('button', { name: 'Approve Ana Cruz' }).click();
  const question = screen.getByRole('dialog');
  await expect.element(question.getByText('This LRN belongs to Bea M. Cruz')).toBeVisible();
  await expect
    .element(question.getByText('Bea M. Cruz has left: approval enrolls the learner again'))
    .toBeVisible();
  await screen.getByRole('button', { name: 'Approve registration' }).click();
  await expect.element(question).not.toBeInTheDocument();
  await expect.element(screen.getByText(message)).toBeVisible();
});

test('whoever has two accounts is told apart before one of them is closed', async () => {
  const username = 'cherry.parent';
  // Same name, another id and username: the username is all that the question can tell the two
  // apart by.
  const items = [nurse, { ...nurse, id: 10, username }];
  const server = startTestServer(() => ({ data: { data: { ...directory, items } } }));
  const { screen } = await openInWorkspace(<AccountManagementPage />, '/settings/accounts', {
    access: { canManageAccounts: true },
  });
  // Counting starts at 0, so this is the second account, the one with id 10.
  await screen.getByRole('button', { name: 'Deactivate Cherry Gatchalian' }).nth(1).click();
  await expect.element(screen.getByText(/^Deactivate Cherry Gatchalian \(cherry.parent\)\?/)).toBeVisible();
  await screen.getByRole('button', { name: 'Deactivate', exact: true }).click();
  // Polled for among all requests, since the list is read by the same server. The id in the
  // address proves that the second account was meant and not the first of that name.
  await expect
    .poll(() => server.requests.map(({ method, url }) => `${method} ${url}`))
    .toContain('delete /tavrel/accounts/10');
});

test('of two accounts that are closed one right after the other both are sent, and a refusal is read', async () => {
  const items = [nurse, { ...nurse, id: 10, full_name: 'Dan Reyes' }];
  let answer = () => {};
  // A Promise runs its function at once, so `answer` is the real resolver before the server
  // starts. The empty function above only gives the variable a value until then.
  const isSlow = new Promise<void>((resolve) => {
    answer = resolve;
  });
  const server = startTestServer(async ({ method, url }) => {
    // Holds both deletions back on one promise, so the second account is confirmed while the first
    // is still unanswered.
    if (method === 'delete') await isSlow;
    // Account 9 is refused and 10 goes through, so a later success must not hide the earlier
    // refusal.
    if (url.endsWith('/9') && method === 'delete')
      return { status: 422, data: { message: 'She is needed.' } };
    return { data: { data: { ...directory, items } } };
  });
  const { screen } = await openInWorkspace(<AccountManagementPage />, '/settings/accounts', {
    access: { canManageAccounts: true },
  });
  for (const { full_name } of items) {
    await screen.getByRole('button', { name: `Deactivate ${full_name}` }).click();
    await screen.getByRole('button', { name: 'Deactivate', exact: true }).click();
  }
  // Called after both were confirmed, which is what makes the two overlap.
  answer();
  // Filters and maps in one go: a deletion gives its address, any other request an empty list that
  // leaves no trace. The order is checked too, 9 before 10.
  const sent = () => server.requests.flatMap(({ method, url }) => (method === 'delete' ? [url] : []));
  await expect.poll(sent).toEqual(['/tavrel/accounts/9', '/tavrel/accounts/10']);
  await expect.element(screen.getByText('She is needed.')).toBeVisible();
});
