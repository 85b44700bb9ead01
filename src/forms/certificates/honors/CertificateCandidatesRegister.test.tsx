/*
 * Runs the whole candidates page in a browser against a test server that answers from one
 * changeable register. Each test gets a fresh register and may alter it before opening the page,
 * to set the scene, or while a request is answered, to act as the server. What counts is what the
 * user then sees: the rows, their buttons and the messages.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { type SentRequest, startTestServer } from '@/app/http/testServer';
import { openInWorkspace } from '@/app/shell/testWorkspace';
import type { HonorsCandidateRegister, HonorsCandidateRow } from '../records';
import { CertificateCandidatesRegister } from './CertificateCandidatesRegister';

const candidate = (id: number, section_id: number, name: string, sex = 'Female'): HonorsCandidateRow => ({
  id,
  section_id,
  name,
  sex,
  profile_photo_ready: false,
  eligible: true,
  complete: true,
});

let register: HonorsCandidateRegister;
let school: ReturnType<typeof startTestServer>;

/**
 * The access given here decides what the visitor may see. Waiting for the first learner makes sure
 * that the register has arrived before a test goes on.
 */
async function open(access = {}) {
  const { screen } = await openInWorkspace(<CertificateCandidatesRegister />, '/certificates/honors', {
    access,
  });
  await expect.element(screen.getByText('Abad, Ana')).toBeVisible();
  return screen;
}

beforeEach(async () => {
  await page.viewport(1280, 900);
  // Narra has two subsections that share a base name, while Ipil has none. This covers both ways
  // in which a section can be named.
  register = {
    can_issue: true,
    term_ended: true,
    summary: { with_honors: 3 },
    sections: [
      { id: 1, name: 'Narra A', base_name: 'Narra', grade_level: 7 },
      { id: 2, name: 'Narra B', base_name: 'Narra', grade_level: 7 },
      { id: 3, name: 'Ipil', base_name: '', grade_level: 8 },
    ],
    items: [
      candidate(1, 1, 'Abad, Ana'),
      candidate(2, 2, 'Cruz, Bea'),
      candidate(3, 3, 'Diaz, Carlo', 'Male'),
    ],
  };
  school = startTestServer(({ params, method }) => {
    // Writes succeed but change nothing in the register; a test that needs a change makes it
    // itself.
    if (method !== 'get') return {};
    // Without a section the server returns all rows. The ids are numbers in the rows and text in
    // the query, hence the conversion.
    const items = register.items.filter(
      ({ section_id }) => !params?.section_id || String(section_id) === params.section_id,
    );
    return { data: { data: { ...register, items } } };
  });
});

test('a section opens at its first subsection; another grade starts anew', async () => {
  const screen = await open();
  // Rows without a strong element, such as headings, yield an empty list and drop out of the
  // flattened result.
  const learners = () =>
    screen
      .getByRole('row')
      .elements()
      .flatMap((row) => row.querySelector('strong')?.textContent ?? []);
  // Carlo is last in the answer but first on the page, since the table puts the boys' group before
  // the girls'.
  expect(learners()).toEqual(['Diaz, Carlo', 'Abad, Ana', 'Cruz, Bea']);
  // Narra is not a section in itself, so the page goes to Narra A, where only Ana is.
  await screen.getByLabelText('Section', { exact: true }).selectOptions('Narra');
  await expect.poll(learners).toEqual(['Abad, Ana']);
  await screen.getByLabelText('Subsection').selectOptions('All matching subsections');
  await expect.poll(learners).toEqual(['Abad, Ana', 'Cruz, Bea']);
  await screen.getByLabelText('Grade level').selectOptions('Grade 8');
  await expect.poll(learners).toEqual(['Diaz, Carlo']);
  // Narra does not exist in grade 8; had the choice remained, the list would be empty.
  await expect.element(screen.getByLabelText('Section', { exact: true })).toHaveDisplayValue('All sections');
});

test('the next certificate can be issued while one is on its way, and none twice', async () => {
  const screen = await open();
  // Collects the functions that let the held requests go on, so the test decides when the server
  // answers.
  const waiting: (() => void)[] = [];
  const usual = school.answer;
  school.answer = async (request: SentRequest) => {
    // Only requests to issue are held back; reading the register still works meanwhile.
    if (request.url?.endsWith('/issue')) await new Promise<void>((resolve) => waiting.push(resolve));
    return usual(request);
  };
  const issue = (name: RegExp) =>
    screen.getByRole('row', { name }).getByRole('button', { name: 'Issue certificate' });
  await issue(/Abad/).click();
  // The disabled button is what prevents a second certificate for the same learner.
  await expect.element(issue(/Abad/)).toBeDisabled();
  await issue(/Cruz/).click();
  // Two held requests prove that the second was sent before the first had its answer.
  await vi.waitFor(() => expect(waiting).toHaveLength(2));
  for (const goOn of waiting) goOn();
  await expect.element(screen.getByText('Certificate issued with a verifiable serial number.')).toBeVisible();
});

test('a certificate whose answer was lost stands in the register, and the page says to look there', async () => {
  const screen = await open();
  const usual = school.answer;
  school.answer = (request) => {
    const [first] = register.items;
    if (!request.url.endsWith('/issue') || !first) return usual(request);
    // The server does its work before the connection fails, so the register and the page's
    // knowledge differ at this moment.
    first.certificate = { id: 9, status: 'issued', serial_number: 'HON-9', issued_at: '2026-10-05' };
    return 'unreachable';
  };
  const row = screen.getByRole('row', { name: /Abad/ });
  await row.getByRole('button', { name: 'Issue certificate' }).click();
  // The serial number can only have come from reading the register again, as the answer to the
  // write never arrived.
  await expect.element(row).toHaveTextContent('IssuedHON-9');
  await expect.element(screen.getByText(/Look at the page first\.$/)).toBeVisible();
});

test('a revoked certificate can be issued anew, but no longer be looked at', async () => {
  const [first] = register.items;
  if (first) {
    first.certificate = { id: 9, status: 'revoked', serial_number: 'HON-9', issued_at: '2026-10-05' };
  }
  const screen = await open();
  const row = screen.getByRole('row', { name: /Abad/ });
  await expect.element(row).toHaveTextContent('RevokedHON-9');
  await expect.element(row.getByRole('button', { name: 'Issue certificate' })).toBeVisible();
  // The single button is the one for issuing; those for viewing and revoking need an issued
  // certificate.
  expect(row.getByRole('button').elements()).toHaveLength(1);
});

test('learners and families choose the term only', async () => {
  const screen = await open({ isStudent: true });
  // The one choice left is the award period; grade, section and search belong to staff.
  expect(screen.getByRole('combobox').elements()).toHaveLength(1);
  expect(screen.getByRole('searchbox').query()).toBeNull();
});

test('a certificate says what it said at issue, whatever the grades are now', async () => {
  const [first] = register.items;
  if (first) {
    // The present average differs from the 95 in the snapshot, so the citation reveals which of
    // the two was used.
    first.average_grade = 88;
    first.certificate = {
      ...{ id: 9, status: 'issued', serial_number: 'HON-9', issued_at: '2026-10-05' },
      snapshot: { average_grade: 95, document_context: { school_year: '2026-2027' } },
    };
  }
  const screen = await open();
  // Only Ana has a certificate, so this button exists once on the page.
  await screen.getByRole('button', { name: 'View certificate' }).click();
  const citation = /Term 1 of School Year 2026-2027, with a general average of 95\.$/;
  await expect.element(screen.getByRole('dialog').getByText(citation)).toBeVisible();
});
