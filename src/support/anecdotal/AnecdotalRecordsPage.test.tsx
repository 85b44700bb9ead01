/*
 * Runs the records page in a workspace against a test server and checks how records are opened,
 * corrected, endorsed and resolved, and how an attendance follow-up reaches the form. Most tests
 * start through open, which answers requests from a table of addresses. The table is consulted at
 * each request, so a test can change an answer midway to imitate a record that moved on. Outcomes
 * are read both from the screen and from the requests that the server has kept.
 */
import { expect, test } from 'vitest';
import { setAuthToken } from '@/app/http/apiClient';
import { digestOf, formerValuesHeader } from '@/app/http/formerValues';
import { alignScopeWithUser, clearScope } from '@/app/http/schoolScope';
import { startTestServer } from '@/app/http/testServer';
import { openInWorkspace } from '@/app/shell/testWorkspace';
import { AnecdotalRecordsPage } from './AnecdotalRecordsPage';
import { noLists } from './form/pickLists';

/**
 * The record as the register lists it. Its section, 12, matters to the test that picks a guidance
 * person.
 */
const incident = {
  id: 8,
  report_no: 'AR-2026-0008',
  learners: [{ student_id: 2, name: 'Ana Reyes' }],
  section: { id: 12 },
  status: 'reviewed',
  incident: { category: 'Fighting', level: 'major' },
};
/**
 * The same record as it is read by its id. It allows no resolving, so the tests that resolve
 * replace its permissions.
 */
const detail = {
  id: 8,
  record_no: 'AR-2026-0008',
  permissions: { can_update: true, can_acknowledge: true, can_endorse: true },
  review: { status: 'reviewed' },
  case: { status: 'reviewed' },
  incident: incident.incident,
  observation: {},
  observer: {},
  learners: incident.learners,
  evidence: { selection: { type: 'none' } },
};
const options = { ...noLists, can_create: true, can_manage: true };
/**
 * It is inactive, which makes the page add its sentence about a correction, yet a record may still
 * be created from it.
 */
const alert = {
  id: 4,
  student_name: 'Ana Reyes',
  description: 'Absent on 5 days.',
  active: false,
  can_create: true,
};

/**
 * The page comes back as a promise next to the server, so a test awaits the page and can still
 * look into the requests.
 */
function open(answers: Record<string, { status?: number; data?: unknown }>, address = '/anecdotal') {
  const server = startTestServer(({ url }) => {
    const known = {
      '/anecdotal/options': options,
      '/anecdotal/dashboard': { incidents: [incident] },
    };
    // What the test passes in wins over the common answers, so even the options can be replaced.
    // An address found in neither gets a reply without data.
    return answers[url] ?? { data: { data: known[url as keyof typeof known] } };
  });
  const page = openInWorkspace(<AnecdotalRecordsPage />, address, {
    access: { canViewAnecdotal: true, canViewAdviser: true },
  });
  return { server, page };
}

test('a record is corrected only once its evidence is there', async () => {
  // Only the full record fails. The register has been read, so the dialog can still show the
  // category from its row.
  const answers: Parameters<typeof open>[0] = { '/anecdotal/records/8': { status: 500 } };
  const { screen } = await open(answers).page;
  await screen.getByRole('button', { name: 'View AR-2026-0008' }).click();
  const dialog = screen.getByRole('dialog');
  await expect.element(dialog).toHaveTextContent('The complete workflow history could not be loaded.');
  await expect.element(dialog).toHaveTextContent('Fighting');
  // A form opened without the evidence would remove what the record has, so there must be no way
  // into it yet.
  await expect.element(dialog.getByRole('button', { name: 'Edit' })).not.toBeInTheDocument();
  // This is the table that the server reads from, so the next try succeeds without a new page.
  answers['/anecdotal/records/8'] = { data: { data: detail } };
  await dialog.getByRole('button', { name: 'Try again' }).click();
  await dialog.getByRole('button', { name: 'Edit' }).click();
  // The form has taken the place of the record's dialog; with both open, looking up a single
  // dialog would fail.
  await expect.element(screen.getByRole('dialog')).toHaveTextContent('Edit AR-2026-0008');
});

test('a step that nobody can take is not sent, and what was taken is not offered again', async () => {
  // These options name no guidance staff of their own, so there is nobody to endorse the record
  // to.
  const { server, page } = open({ '/anecdotal/records/8': { data: { data: detail } } });
  const { screen } = await page;
  await screen.getByRole('button', { name: 'View AR-2026-0008' }).click();
  await screen.getByRole('button', { name: 'Endorse to guidance' }).click();
  await expect.element(screen.getByRole('dialog')).toHaveTextContent('No designated guidance counselor');
  // The detail does grant can_acknowledge, but the record is already reviewed: the permission
  // alone must not bring the button.
  await expect.element(screen.getByRole('button', { name: 'Acknowledge' })).not.toBeInTheDocument();
  // The missing counselor has to be noticed before sending, so not a single post may have gone
  // out.
  expect(server.requests.filter(({ method }) => method === 'post')).toEqual([]);
});

test('a record goes to who answers for its class, and the register is read anew after a refusal', async () => {
  // The record belongs to section 12. The counselor answers for section 20 alone, while null sets
  // no limit to certain sections, so the principal with id 2 is expected although second in the
  // list.
  const staff = [
    { id: 1, name: 'Senior High counselor', sections: [20] },
    { id: 2, name: 'Principal', sections: null },
  ];
  const { server, page } = open({
    '/anecdotal/options': { data: { data: { ...options, guidance_staff: staff } } },
    '/anecdotal/records/8': { data: { data: detail } },
    '/anecdotal/records/8/endorse': { status: 409, data: { message: 'This record has moved on meanwhile.' } },
  });
  const { screen } = await page;
  await screen.getByRole('button', { name: 'View AR-2026-0008' }).click();
  await screen.getByRole('button', { name: 'Endorse to guidance' }).click();
  await expect.element(screen.getByRole('dialog')).toHaveTextContent('moved on meanwhile');
  const [sent] = server.requests.filter(({ method }) => method === 'post');
  expect(JSON.parse(sent?.data ?? '')).toMatchObject({ guidance_user_id: 2 });
  // The first reading comes from opening the page and the second follows the refusal. It is polled
  // because the page doesn't wait for that reading before it shows the message.
  const readings = () => server.requests.filter(({ url }) => url === '/anecdotal/dashboard').length;
  await expect.poll(readings).toBe(2);
});

test('who resolves a record says what was agreed', async () => {
  // With this one permission the record offers resolving, but neither editing nor archiving.
  const resolvable = { ...detail, permissions: { can_resolve: true } };
  const { server, page } = open({
    '/anecdotal/records/8': { data: { data: resolvable } },
    '/anecdotal/records/8/status': { data: { data: null } },
  });
  const { screen } = await page;
  await screen.getByRole('button', { name: 'View AR-2026-0008' }).click();
  await screen.getByRole('button', { name: 'Resolve' }).click();
  // The question opens while the record's dialog is still there, so it has to be found by its
  // name.
  const asked = screen.getByRole('dialog', { name: 'Resolve AR-2026-0008' });
  await asked.getByLabelText('What was agreed').fill('Both apologized.');
  await asked.getByRole('button', { name: 'Resolve' }).click();
  // Success closes both the question and the record beneath it.
  await expect.element(screen.getByRole('dialog')).not.toBeInTheDocument();
  const [sent] = server.requests.filter(({ method }) => method === 'put');
  // An exact comparison: any further field in the body would fail the test.
  expect(JSON.parse(sent?.data ?? '')).toEqual({ status: 'resolved', summary: 'Both apologized.' });
});

test('whoever resolves a record that was corrected meanwhile reads it again first, and loses no word', async () => {
  // Builds the reply for one state of the record; the two states in this test differ in their
  // narrative alone.
  const read = (narrative: string) => ({
    data: {
      data: { ...detail, permissions: { can_resolve: true }, incident: { ...incident.incident, narrative } },
    },
  });
  const text = 'This was changed meanwhile. Look at it again before you decide.';
  const answers: Parameters<typeof open>[0] = {
    '/anecdotal/records/8': read('She came late.'),
    '/anecdotal/records/8/status': { status: 409, data: { message: text } },
  };
  // This test sets a token and a scope, and takes both back at the end so that they don't leak
  // into the tests after it.
  setAuthToken('token');
  alignScopeWithUser({ id: 77, school_id: 1 });
  const { server, page } = open(answers);
  const { screen } = await page;
  await screen.getByRole('button', { name: 'View AR-2026-0008' }).click();
  // Without the exact match, the name would also fit the dialog called Resolve AR-2026-0008.
  const record = screen.getByRole('dialog', { name: 'AR-2026-0008', exact: true });
  await expect.element(record).toHaveTextContent('She came late.');
  // The record changes on the server while the dialog still shows the old narrative. The question
  // that opens next is therefore about a text that is out of date.
  answers['/anecdotal/records/8'] = read('She stole a phone.');
  await screen.getByRole('button', { name: 'Resolve' }).click();
  const asked = screen.getByRole('dialog', { name: 'Resolve AR-2026-0008' });
  await asked.getByLabelText('What was agreed').fill('She leaves home earlier.');
  await asked.getByRole('button', { name: 'Resolve' }).click();
  // The refusal shows on the record and not in the question, with the new narrative already read
  // beneath it.
  await expect.element(record).toHaveTextContent(text);
  await expect.element(record).toHaveTextContent('She stole a phone.');

  // The question is asked a second time, now about the corrected record, and the earlier words
  // come back when the user goes on with them.
  await screen.getByRole('button', { name: 'Resolve' }).click();
  await screen.getByRole('button', { name: 'Go on with it' }).click();
  await expect.element(asked.getByLabelText('What was agreed')).toHaveValue('She leaves home earlier.');
  answers['/anecdotal/records/8/status'] = { data: { data: null } };
  await asked.getByRole('button', { name: 'Resolve' }).click();
  await expect.element(screen.getByRole('dialog')).not.toBeInTheDocument();
  // Both attempts were put requests, and each carries digests of the values that its reader had
  // seen, laid out like a query string.
  const [first, second] = server.requests
    .filter(({ method }) => method === 'put')
    .map(({ headers }) => new URLSearchParams(String(headers.get(formerValuesHeader))).get('narrative'));
  // The second attempt must name the corrected narrative. Had it kept the digest of the first, the
  // server would have reason to refuse it again.
  expect([first, second]).toEqual(['She came late.', 'She stole a phone.'].map(digestOf));
  setAuthToken(null);
  clearScope();
});

test('a follow-up opens its form once', async () => {
  // The number in the page's address is the id of the alert that is fetched.
  const { page } = open(
    { '/tavrel/attendance-alerts/4': { data: { data: alert } } },
    '/anecdotal?attendance_alert=4',
  );
  const { screen } = await page;
  await expect.element(screen.getByLabelText('Factual narrative')).toHaveValue('Absent on 5 days.');
  await screen.getByRole('button', { name: 'Cancel' }).click();
  // Reading the register again must not bring back a form that was cancelled. The notice about the
  // alert stays, the dialog doesn't.
  await screen.getByRole('button', { name: 'Refresh' }).click();
  await expect.element(screen.getByText('no longer applies after a correction')).toBeVisible();
  await expect.element(screen.getByRole('dialog')).not.toBeInTheDocument();
});

test('a follow-up that arrives while another record is written waits for it', async () => {
  // Resolved by hand, so the test decides when the alert's reply goes out.
  let arrive = () => {};
  const arrived = new Promise<void>((resolve) => {
    arrive = resolve;
  });
  // The shared helper answers at once, while this server has to hold one reply back.
  startTestServer(async ({ url }) => {
    if (url.includes('attendance-alerts')) {
      await arrived;
      return { data: { data: alert } };
    }
    return { data: { data: url.endsWith('/options') ? options : { incidents: [] } } };
  });
  const { screen } = await openInWorkspace(<AnecdotalRecordsPage />, '/anecdotal?attendance_alert=4', {
    access: { canViewAnecdotal: true, canViewAdviser: true },
  });
  await screen.getByRole('button', { name: 'Add record' }).click();
  // The form opened by hand starts empty; this is the state that the late alert must not
  // overwrite.
  await expect.element(screen.getByLabelText('Factual narrative')).toHaveValue('');
  arrive();
  // The notice proves that the alert has arrived. Without this wait, the check of the empty field
  // below could pass too early.
  await expect.element(screen.getByText('Attendance follow-up · Ana Reyes')).toBeInTheDocument();
  await expect.element(screen.getByLabelText('Factual narrative')).toHaveValue('');
  await screen.getByRole('button', { name: 'Cancel' }).click();
  // Cancelling leaves no dialog open, and the follow-up that was waiting now opens its own form.
  await expect.element(screen.getByLabelText('Factual narrative')).toHaveValue('Absent on 5 days.');
});
