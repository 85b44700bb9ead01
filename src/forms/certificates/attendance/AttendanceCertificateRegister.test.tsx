/*
 * Drives the attendance register in a real browser against an in-memory school: issuing,
 * downloading, revoking, failures and what a learner may see. The tests share three variables that
 * are set anew before each one: the register the server holds, the set of things that shall fail,
 * and the server itself. Requests reach the answer function, which reads and changes that
 * register, so the page sees a write when it loads again. Making and saving files is mocked, and
 * the tests look at what those mocks were given.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { downloadFile } from '@/app/export/download';
import { type SentRequest, startTestServer } from '@/app/http/testServer';
import { openInWorkspace } from '@/app/shell/testWorkspace';
import { exportAttendanceCertificates } from '../exportCertificates';
import type { AttendanceAwardRegister, AttendanceAwardRow, CertificateIssue } from '../records';
import { AttendanceCertificateRegister } from './AttendanceCertificateRegister';

// Vitest lifts these mocks above the imports, so the register under test gets them too.
vi.mock('@/app/export/download', () => ({ downloadFile: vi.fn() }));
vi.mock('../exportCertificates', () => ({
  attendanceCertificateQr: async () => '',
  exportAttendanceCertificates: vi.fn(async () => ({ blob: new Blob(['file']), filename: 'all.pdf' })),
}));

/**
 * By default a learner who is eligible and has no certificate yet, which is the state that can be
 * issued. What a test passes comes last and wins.
 */
const learner = (id: number, name: string, more: Partial<AttendanceAwardRow> = {}): AttendanceAwardRow => ({
  id,
  section_id: 1,
  name,
  sex: 'Male',
  section_name: 'Narra',
  profile_photo_ready: false,
  eligible: true,
  certificate: null,
  ...more,
});

/**
 * The serial follows from the id, so ATT-2 in an expectation means certificate 2.
 */
const certificate = (id: number, status = 'issued') => ({
  id,
  status,
  serial_number: `ATT-${id}`,
  issued_at: '2026-10-05T08:00:00+08:00',
});

let register: AttendanceAwardRegister;
let school: ReturnType<typeof startTestServer>;
/** Replies that take the place of the usual ones, by learner or by term. */
let failing: Set<string>;

/**
 * Plays the server. It looks up the register and the failures at the time of the request, so a
 * test can change both after the page has opened. Failures are named "term 2", "learner 2" or
 * "revoke".
 */
function answer({ method, url = '', params, data }: SentRequest) {
  if (method === 'get') {
    if (failing.has(`term ${params?.term}`)) return { status: 500, data: { message: 'No register today.' } };
    return { data: { data: register } };
  }
  const row = (id: number) => register.items.find((one) => one.id === id);
  if (url.endsWith('/issue')) {
    const { student_id } = JSON.parse(data ?? '{}') as CertificateIssue;
    if (failing.has(`learner ${student_id}`)) return { status: 503, data: { message: 'Busy.' } };
    // Changes the row in place and replies with nothing; the page learns of the certificate by
    // reading the register again.
    const issued = row(student_id);
    if (issued) issued.certificate = certificate(student_id);
    return {};
  }
  // The id before /revoke is that of the certificate. It finds the learner because certificates
  // issued here take the learner's id.
  const revoked = row(Number(url.split('/').at(-2)));
  // Stands before the change, so a refused revocation leaves the certificate issued.
  if (failing.has('revoke')) return { status: 503, data: { message: 'Busy.' } };
  if (revoked?.certificate) revoked.certificate = certificate(revoked.id, 'revoked');
  return {};
}

/**
 * Lists the learners in the order of the requests, refused ones included.
 */
const issuedTo = () =>
  school.requests
    .filter(({ url }) => url?.endsWith('/issue'))
    .map(({ data }) => (JSON.parse(data ?? '{}') as CertificateIssue).student_id);

/**
 * Waits for the main heading, so that tests start on a page that has rendered.
 */
async function open(address = '/certificates/attendance') {
  const { screen } = await openInWorkspace(<AttendanceCertificateRegister />, address);
  await expect.element(screen.getByRole('heading', { level: 1 })).toBeVisible();
  return screen;
}

beforeEach(async () => {
  await page.viewport(1280, 900);
  // Forgets earlier calls but keeps the mocked implementations, which the export still needs.
  vi.clearAllMocks();
  failing = new Set();
  register = {
    manager_view: true,
    can_issue: true,
    start_date: '2026-06-08',
    as_of_date: '2026-10-05',
    sections: [{ id: 1, name: 'Narra' }],
    items: [learner(1, 'Abad, Ana'), learner(2, 'Cruz, Ben'), learner(3, 'Diaz, Carlo')],
  };
  school = startTestServer(answer);
});

test('after a failure in the middle, the second press issues only what is still missing', async () => {
  const screen = await open();
  // The learners are issued one after another, so learner 3 is not asked for once learner 2 has
  // failed.
  failing.add('learner 2');
  await screen.getByRole('button', { name: 'Download all 3 certificates' }).click();
  await expect.element(screen.getByRole('dialog').getByText('Term 1.')).toBeVisible();
  await screen.getByRole('button', { name: 'Issue & download' }).click();
  await expect.element(screen.getByRole('dialog').getByText('Busy.')).toBeVisible();
  expect(issuedTo()).toEqual([1, 2]);

  failing.clear();
  await screen.getByRole('button', { name: 'Issue & download' }).click();
  await expect.element(screen.getByText('3 certificates downloaded.')).toBeVisible();
  // Learner 1 has a certificate by now and is passed over; learner 2 is tried a second time and
  // learner 3 for the first.
  expect(issuedTo()).toEqual([1, 2, 2, 3]);
  // The first press ended before the export, so the first call belongs to the second press. It
  // must hold the certificate from the earlier run as well.
  const [documents] = vi.mocked(exportAttendanceCertificates).mock.calls[0] ?? [];
  expect(documents?.map((document) => document.certificate?.serial_number)).toEqual([
    'ATT-1',
    'ATT-2',
    'ATT-3',
  ]);
  expect(downloadFile).toHaveBeenCalledOnce();
});

test('a certificate that somebody else issued meanwhile is downloaded, not issued again', async () => {
  const screen = await open();
  const [first] = register.items;
  // A new object replaces the register while the page still shows Ana without a certificate. The
  // batch has to read the register again to find certificate 9.
  register = { ...register, items: [{ ...learner(1, first?.name ?? ''), certificate: certificate(9) }] };
  await screen.getByLabelText('Select Abad, Ana').click();
  await screen.getByRole('button', { name: 'Download 1 selected certificates' }).click();
  await screen.getByRole('button', { name: 'Issue & download' }).click();
  await expect.element(screen.getByText('1 certificate downloaded.')).toBeVisible();
  expect(issuedTo()).toEqual([]);
});

test('a cancelled batch keeps what was issued, and shows it', async () => {
  const screen = await open();
  let goOn = () => {};
  const usual = school.answer;
  school.answer = async (request) => {
    // Holds back an issue request until the test calls goOn; reads pass straight through.
    if (request.url?.endsWith('/issue')) await new Promise<void>((resolve) => (goOn = resolve));
    return usual(request);
  };
  await screen.getByRole('button', { name: 'Download all 3 certificates' }).click();
  await screen.getByRole('button', { name: 'Issue & download' }).click();
  await expect.element(screen.getByText('Issuing certificate 1 of 3…')).toBeVisible();
  await screen.getByRole('button', { name: 'Cancel download' }).click();
  // The first issue was already on its way when the batch was cancelled, so the server completes
  // it. Learners 2 and 3 are then not asked for.
  goOn();
  await expect.element(screen.getByRole('dialog').getByText(/^Download cancelled\./)).toBeVisible();
  expect(issuedTo()).toEqual([1]);
  await screen.getByRole('button', { name: 'Cancel', exact: true }).click();
  // The row has to show the certificate although no file was made.
  await expect.element(screen.getByRole('row', { name: /Abad, Ana/ })).toHaveTextContent('Issued');
});

test('revoking needs a reason, which is not lost when the server is busy', async () => {
  register.items = [learner(1, 'Abad, Ana', { certificate: certificate(1) })];
  const screen = await open();
  await screen.getByRole('row').getByRole('button', { name: 'View certificate for' }).last().click();
  await screen.getByRole('button', { name: 'Revoke certificate' }).click();
  const prompt = screen.getByRole('dialog', { name: 'Revoke certificate' });
  const reason = prompt.getByLabelText('Reason for revocation');
  // Blanks fill the field but are trimmed away, so the dialog refuses them and no request leaves.
  await reason.fill('  ');
  await prompt.getByRole('button', { name: 'Revoke certificate' }).click();
  await expect.element(prompt.getByText('Write why the certificate is revoked.')).toBeVisible();
  expect(school.urls().some((url) => url?.endsWith('/revoke'))).toBe(false);

  failing.add('revoke');
  await reason.fill('Issued by mistake');
  await prompt.getByRole('button', { name: 'Revoke certificate' }).click();
  await expect.element(prompt.getByText('Busy.')).toBeVisible();
  await expect.element(reason).toHaveValue('Issued by mistake');

  failing.clear();
  await prompt.getByRole('button', { name: 'Revoke certificate' }).click();
  await expect.element(screen.getByText('Certificate revoked. The audit history is retained.')).toBeVisible();
  // Success closes the certificate's own dialog along with the prompt.
  expect(screen.getByRole('dialog').query()).toBeNull();
  // A revoked certificate does not block the learner, who can be issued another.
  await expect.element(screen.getByRole('row', { name: /Abad, Ana/ })).toHaveTextContent('Ready to issue');
});

test('after a lost reply and a revocation, another certificate is asked for, not the first one again', async () => {
  register.items = [learner(1, 'Abad, Ana')];
  const screen = await open();
  const usual = school.answer;
  school.answer = (request) => {
    // The usual answer runs first, so the certificate is written and just the reply is lost.
    const reply = usual(request);
    return request.url?.endsWith('/issue') ? 'unreachable' : reply;
  };
  await screen.getByRole('button', { name: 'View certificate for Abad, Ana' }).last().click();
  await screen.getByRole('button', { name: 'Issue certificate' }).click();
  // The page offers the PDF because it found the certificate in the register, not because the
  // request succeeded.
  await expect.element(screen.getByRole('button', { name: 'View PDF' })).toBeVisible();
  await expect.element(screen.getByRole('dialog').getByText(/Look at the page first\.$/)).toBeVisible();
  school.answer = usual;
  // Certificate 1 is now the last one and revoked, so the next request is about "after certificate
  // 1" where the first said 0. The page knows this once it is refreshed.
  register = { ...register, items: [learner(1, 'Abad, Ana', { certificate: certificate(1, 'revoked') })] };
  await screen.getByRole('button', { name: 'Close', exact: true }).last().click();
  await screen.getByRole('button', { name: 'Refresh' }).click();
  await screen.getByRole('button', { name: 'View certificate for Abad, Ana' }).last().click();
  await screen.getByRole('button', { name: 'Issue certificate' }).click();
  await expect.element(screen.getByText(/^Certificate issued\./)).toBeVisible();
  const keys = school.requests
    .filter(({ url }) => url?.endsWith('/issue'))
    .map(({ headers }) => headers.get('Idempotency-Key'));
  expect(keys).toHaveLength(2);
  // With equal keys the server could take the second request for a repetition and answer with the
  // revoked certificate.
  expect(keys[0]).not.toBe(keys[1]);
});

test('a certificate that the attendance speaks against by now asks for a look, before it is revoked', async () => {
  // The learner is no longer eligible but still holds an issued certificate, so the page must ask
  // for a look and leave the revocation to the user.
  register.items = [
    learner(1, 'Abad, Ana', { eligible: false, certificate: certificate(1), is_refuted: true }),
  ];
  const screen = await open();
  await expect.element(screen.getByText('Review in SF2', { exact: true })).toBeVisible();
  await screen.getByRole('button', { name: 'View certificate for Abad, Ana' }).first().click();
  await expect.element(screen.getByText(/revoke the certificate if they are right/)).toBeVisible();
  await expect.element(screen.getByRole('button', { name: 'Revoke certificate' })).toBeEnabled();
});

test('a term that fails to load shows its failure, and no learners of the term before', async () => {
  // Neither term 9 nor section 77 is on offer, so the selects fall back to term 1 and to the
  // authorized sections together.
  const screen = await open('/certificates/attendance?term=9&section_id=77');
  await expect.element(screen.getByLabelText('Certificate term')).toHaveDisplayValue('Term 1');
  await expect
    .element(screen.getByLabelText('Section', { exact: true }))
    .toHaveDisplayValue('All authorized sections');
  failing.add('term 2');
  await screen.getByLabelText('Certificate term').selectOptions('2');
  await expect.element(screen.getByText('No register today.')).toBeVisible();
  expect(screen.getByText('Abad, Ana').query()).toBeNull();
  failing.clear();
  await screen.getByRole('button', { name: 'Try again' }).click();
  await expect.element(screen.getByText('Abad, Ana')).toBeVisible();
});

test('only who may issue is offered it, whatever the register says of the others', async () => {
  // The register allows issuing, yet Ana's own row forbids it and Ben is not eligible. That leaves
  // Carlo, so ticking what matches selects 1.
  register.items = [
    learner(1, 'Abad, Ana', { can_issue: false }),
    learner(2, 'Cruz, Ben', { eligible: false }),
    learner(3, 'Diaz, Carlo'),
  ];
  const screen = await open();
  await expect.element(screen.getByLabelText('Select Abad, Ana')).toBeDisabled();
  await expect.element(screen.getByLabelText('Select Cruz, Ben')).toBeDisabled();
  await screen.getByLabelText('Select all matching').click();
  await expect.element(screen.getByText('1 selected')).toBeVisible();
  await screen.getByRole('button', { name: 'View certificate for Cruz, Ben' }).last().click();
  // The link takes the section from the learner's row and the term from the page, so the calendar
  // opens on the same attendance.
  await expect
    .element(screen.getByRole('link', { name: 'Review in SF2 calendar' }))
    .toHaveAttribute('href', '/attendance/sf2?section_id=1&term=1');
});

test('a learner sees the own certificate of each term and nothing to manage', async () => {
  // Both flags are off while the row itself is eligible, so eligibility alone must not bring up
  // boxes to tick.
  register = { ...register, manager_view: false, can_issue: false, items: [learner(1, 'Abad, Ana')] };
  const screen = await open();
  await expect.element(screen.getByText('My Attendance Certificate')).toBeVisible();
  expect(screen.getByRole('checkbox').elements()).toEqual([]);
  await screen.getByRole('combobox').selectOptions('Term 2');
  await expect.element(screen.getByText(/^Term 2 · /)).toBeVisible();
  expect(screen.getByRole('link', { name: 'Honors' }).query()).toBeNull();
});
