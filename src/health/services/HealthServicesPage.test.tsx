/*
 * Runs the page for recording a class's health services against a test server, from entering
 * results to saving them. Shared by the tests are a reply with three learners, of whom only the
 * first has an entry, and open, which types findings for the second. The later tests are about
 * entries that aren't saved yet: which day they get, and what becomes of them after a failed save,
 * a change of list or the end of the page. Those that look at kept texts sign in first and sign
 * out at their end.
 */
import { expect, onTestFinished, test } from 'vitest';
import { setClock } from '@/app/dates/clock';
import { setAuthToken } from '@/app/http/apiClient';
import { formerValuesHeader } from '@/app/http/formerValues';
import { alignScopeWithUser, clearScope } from '@/app/http/schoolScope';
import { startTestServer } from '@/app/http/testServer';
import { untilForgotten, untilKept } from '@/app/saving/testTexts';
import { openInWorkspace } from '@/app/shell/testWorkspace';
import type { HealthServicesData } from '../records';
import { HealthServicesPage } from './HealthServicesPage';

const student = (id: number, name: string) => ({
  id,
  name,
  lrn: '',
  profile_photo_ready: false,
  service: null,
});
/**
 * It doesn't set can_record, and the page then allows entries; the first test sets it to false.
 * Abella (31) has an entry, Baluyot (32) and Castillo (33) have none.
 */
const reply: HealthServicesData = {
  sections: [
    { id: 4, grade_level: 7, name: 'Rosal' },
    { id: 5, grade_level: 7, name: 'Sampaguita' },
  ],
  categories: [
    {
      id: 2,
      name: 'Vision screening',
      code: 'VISION',
      audience_type: 'all',
      grade_level: null,
      result_mode: 'finding',
      description: null,
    },
  ],
  students: [
    {
      ...student(31, 'Abella, Elijah'),
      service: { result: 'completed', findings: null, service_date: '2026-06-18' },
    },
    student(32, 'Baluyot, Karl'),
    student(33, 'Castillo, Adrian'),
  ],
  selected_section_id: 4,
  selected_category_id: 2,
};

test('an earlier school year can be read, and offers no entry that would be refused', async () => {
  startTestServer(() => ({ data: { data: { ...reply, can_record: false } } }));
  const { screen } = await openInWorkspace(<HealthServicesPage />, '/health/services');
  await expect.element(screen.getByText(/can only be read/)).toBeVisible();
  await expect.element(screen.getByRole('cell', { name: 'Completed' })).toBeVisible();
  // query gives null for what is absent, where waiting for the element would fail.
  expect(screen.getByRole('checkbox').query()).toBeNull();
  expect(screen.getByRole('button', { name: 'Save service list' }).query()).toBeNull();
});

/**
 * Opens the page with findings typed for Baluyot but not saved. The server answers reads with the
 * same reply even after a save, so a saved learner comes back as one without an entry.
 */
async function open() {
  const server = startTestServer(({ method }) => ({ data: { data: method === 'post' ? {} : reply } }));
  const { screen, router } = await openInWorkspace(<HealthServicesPage />, '/health/services');
  // The student ids of each save, one list per request: [[32], [32, 33]] means two saves, the
  // second for two learners.
  const sent = () =>
    server.requests
      .filter(({ method }) => method === 'post')
      .map(({ data }) =>
        JSON.parse(data ?? '').records.map((entry: { student_id: number }) => entry.student_id),
      );
  await screen.getByLabelText('Findings of Baluyot, Karl').fill('Wears glasses');
  return { screen, router, sent };
}

test('nobody gets a first "No findings" unasked', async () => {
  const { screen, sent } = await open();
  const save = screen.getByRole('button', { name: 'Save service list' });
  const box = screen.getByRole('checkbox', { name: 'Not yet · record today for Castillo, Adrian' });
  await expect.element(box).not.toBeChecked();
  await save.click();
  // Castillo is the one meant: Abella has an entry on record and Baluyot has one typed.
  await expect
    .element(screen.getByRole('dialog'))
    .toHaveTextContent('1 learner of Grade 7 — Rosal has no entry');
  // The question comes before anything is sent.
  expect(sent()).toEqual([]);
  const saveOnly = screen.getByRole('button', { name: 'Save only what I entered' });
  // The button that records nothing unasked is the one made prominent.
  await expect.element(saveOnly).toHaveClass('button--primary');
  await saveOnly.click();
  await expect.poll(sent).toEqual([[32]]);
  await expect.element(screen.getByText('Saved for 1 learner.')).toBeVisible();

  await save.click();
  await screen.getByRole('button', { name: 'Record “No findings” for 2' }).click();
  // After the first save the server still lists Baluyot without an entry, so now both 32 and 33
  // lack one and are recorded together.
  await expect.poll(sent).toEqual([[32], [32, 33]]);
});

test('a changed entry says of which day it will be', async () => {
  // The clock is fixed so that "today" is Oct 6, 2026, and is put back when the test finishes.
  onTestFinished(setClock(() => new Date('2026-10-06T09:05:00+08:00')));
  const { screen } = await open();
  const line = screen.getByRole('row', { name: 'Abella, Elijah' });
  await screen.getByLabelText('Findings of Abella, Elijah').fill('Fever in the night');
  // Changing only the findings adds to the existing entry, which keeps its day, June 18.
  await expect.element(line).toHaveTextContent('Not saved Jun 18, 2026');
  await screen.getByLabelText('Result of Abella, Elijah').selectOptions('With findings');
  // Another result makes it a new entry, of today.
  await expect.element(line).toHaveTextContent('Not saved Oct 6, 2026');
});

test('what is put back after a slip says that it is of its former day', async () => {
  onTestFinished(setClock(() => new Date('2026-10-06T09:05:00+08:00')));
  // The entry before the present one, which the server sends along: completed on September 14,
  // then declined on October 6.
  const former = { result: 'completed', findings: null, service_date: '2026-09-14' };
  const service = { result: 'declined', findings: null, service_date: '2026-10-06', former };
  startTestServer(() => ({
    data: { data: { ...reply, students: [{ ...student(31, 'Abella, Elijah'), service }] } },
  }));
  const { screen } = await openInWorkspace(<HealthServicesPage />, '/health/services');
  // Choosing the former result again restores that entry with its day, not a new one of today.
  await screen.getByLabelText('Result of Abella, Elijah').selectOptions('Completed');
  await expect
    .element(screen.getByRole('row', { name: 'Abella, Elijah' }))
    .toHaveTextContent('Not saved Sep 14, 2026');
});

test('a learner who has left the class meanwhile doesn’t keep the others from being saved', async () => {
  let { students } = reply;
  startTestServer(({ method, data }) => {
    if (method !== 'post') return { data: { data: { ...reply, students } } };
    // From the first save on, Abella (31) is gone from the list that the server gives.
    students = reply.students.slice(1);
    // Refuses a save as long as it contains learner 31. The comma in the searched text keeps ids
    // such as 310 from matching.
    return data?.includes('"student_id":31,') ? { status: 422, data: { message: 'Check the list' } } : {};
  });
  const { screen } = await openInWorkspace(<HealthServicesPage />, '/health/services');
  // Castillo has no entry here, so every save goes through the question.
  const save = async () => {
    await screen.getByRole('button', { name: 'Save service list' }).click();
    await screen.getByRole('button', { name: 'Save only what I entered' }).click();
  };
  await screen.getByLabelText('Findings of Abella, Elijah').fill('Squints');
  await screen.getByLabelText('Findings of Baluyot, Karl').fill('Wears glasses');
  await save();
  await expect.element(screen.getByText('Check the list')).toBeVisible();
  // Only Baluyot's entry still counts as unsaved once the list has come back without Abella.
  await expect.element(screen.getByText('1 not saved')).toBeVisible();
  await save();
  await expect.element(screen.getByText('Saved for 1 learner.')).toBeVisible();
  // Abella's entry can't be saved in this class any more, but is still shown so that it can be
  // written down elsewhere.
  await expect.element(screen.getByText('Abella, Elijah: Completed, Squints')).toBeVisible();
});

test('an entry that is on record is not called unsaved, though the answer to its save was lost', async () => {
  let students = reply.students;
  // The save takes effect and yet is answered with status 500, like an answer that got lost on the
  // way.
  startTestServer(({ method }) => {
    if (method !== 'post') return { data: { data: { ...reply, students } } };
    const service = { result: 'no_findings', findings: 'Wears glasses', service_date: '2026-10-06' } as const;
    students = students.map((one) => (one.id === 32 ? { ...one, service } : one));
    return { status: 500, data: { message: 'The server could not complete this request.' } };
  });
  const { screen } = await openInWorkspace(<HealthServicesPage />, '/health/services');
  await screen.getByLabelText('Findings of Baluyot, Karl').fill('Wears glasses');
  await expect.element(screen.getByText('1 not saved')).toBeVisible();
  await screen.getByRole('button', { name: 'Save service list' }).click();
  await screen.getByRole('button', { name: 'Save only what I entered' }).click();
  // This date comes only from the server's list, so seeing it proves that the list was read again
  // after the failure.
  await expect.element(screen.getByRole('cell', { name: 'Oct 6, 2026' })).toBeVisible();
  // The typed findings now equal what is on record, so nothing is left to save.
  expect(screen.getByText(/not saved/i).query()).toBeNull();
  await expect.element(screen.getByText(/It may have been done all the same/)).toBeVisible();
});

test('what was entered is not dropped unasked, by another choice or on another page', async () => {
  const { screen, router } = await open();
  const findings = screen.getByLabelText('Findings of Baluyot, Karl');
  // Choosing another section would replace the list, so the page asks first; after Cancel the
  // former section stays selected.
  await screen.getByLabelText('Section / subsection').selectOptions('5');
  await screen.getByRole('button', { name: 'Cancel' }).click();
  await expect.element(screen.getByLabelText('Section / subsection')).toHaveValue('4');

  // Not awaited, because the navigation is held up until the question is answered.
  void router.navigate('/health/medicines');
  await screen.getByRole('button', { name: 'Cancel' }).click();
  await expect.element(findings).toHaveValue('Wears glasses');

  void router.navigate('/health/medicines');
  await screen.getByRole('button', { name: 'Discard' }).click();
  await expect.element(screen.getByText('Another page')).toBeVisible();
});

/** Without a choice, the school shows the other of two services. */
const listOf = ({ category_id }: Record<string, unknown>): HealthServicesData => ({
  ...reply,
  categories: reply.categories.flatMap((one) => [one, { ...one, id: 3, name: 'Deworming' }]),
  selected_category_id: Number(category_id ?? 3),
});

test('what was entered for one service isn’t saved for another that Back leads to', async () => {
  // The reply follows the requested category, so moving through the history really changes the
  // list.
  startTestServer(({ params }) => ({ data: { data: listOf(params) } }));
  const { screen, router } = await openInWorkspace(<HealthServicesPage />, '/health/services');
  const findings = screen.getByLabelText('Findings of Baluyot, Karl');
  // Waits for the list of service 3, so that there is an entry in the history for Back to return
  // to.
  await expect.element(findings).toHaveValue('');
  await router.navigate('/health/services?service=2');
  await expect.element(screen.getByLabelText('Health service')).toHaveValue('2');
  await findings.fill('First dose');
  await expect.element(screen.getByText('1 not saved')).toBeVisible();
  await router.navigate(-1);
  // The same learner has an empty field under service 3; the entry belongs to service 2.
  await expect.element(findings).toHaveValue('');
  await router.navigate(1);
  // Going forward again shows that the entry was set aside, not lost.
  await expect.element(findings).toHaveValue('First dose');
});

test('entries that the page still holds after Back are not offered beside themselves, nor once they are saved', async () => {
  setAuthToken('token');
  alignScopeWithUser({ id: 76, school_id: 1 });
  startTestServer(({ method, params }) => ({ data: { data: method === 'post' ? {} : listOf(params) } }));
  const { screen, router } = await openInWorkspace(<HealthServicesPage />, '/health/services');
  const findings = screen.getByLabelText('Findings of Baluyot, Karl');
  const offer = screen.getByRole('button', { name: 'Go on with it' });
  await expect.element(findings).toHaveValue('');
  await router.navigate('/health/services?service=2');
  await expect.element(screen.getByLabelText('Health service')).toHaveValue('2');
  await findings.fill('First dose');
  await untilKept('First dose');
  await router.navigate(-1);
  await expect.element(findings).toHaveValue('');
  // Still kept while the page shows the other list.
  await untilKept('First dose');
  await router.navigate(1);
  await expect.element(findings).toHaveValue('First dose');
  await findings.fill('Second dose');
  await untilKept('Second dose');
  // The changed text takes the place of the kept one; it isn't stored beside it.
  await untilForgotten('First dose');
  // The field already holds the entry, so offering it again would be pointless.
  expect(offer.query()).toBeNull();

  await screen.getByRole('button', { name: 'Save service list' }).click();
  await screen.getByRole('button', { name: 'Save only what I entered' }).click();
  // Matches both doses, so no version may be left after saving.
  await untilForgotten('dose');
  setAuthToken(null);
  clearScope();
});

test('what was entered when the page ended is offered at its own list, until it is saved', async () => {
  setAuthToken('token');
  alignScopeWithUser({ id: 76, school_id: 1 });
  // The first visit leaves two unsaved entries, "Wears glasses" for Baluyot from open and
  // "Squints" for Castillo.
  const former = await open();
  await former.screen.getByLabelText('Findings of Castillo, Adrian').fill('Squints');
  // Unmounting stands for the end of the page; the entries must outlive it.
  await former.screen.unmount();
  await untilKept('Squints');

  // Baluyot's entry had reached the school, though its answer was lost; a colleague has recorded Castillo since.
  const service = { result: 'no_findings', findings: 'Wears glasses', service_date: '2026-10-06' };
  // Now all three learners have an entry on record, with the same findings for Baluyot as were
  // typed.
  const students = reply.students.map((one) => (one.id === 31 ? one : { ...one, service }));
  const server = startTestServer(({ params }) => ({
    data: { data: { ...reply, students, selected_section_id: Number(params.section_id ?? 4) } },
  }));
  // Section 5 is a different list from the one the entries were made for, so nothing may be
  // offered there.
  const { screen } = await openInWorkspace(<HealthServicesPage />, '/health/services?section=5');
  const goOn = screen.getByRole('button', { name: 'Go on with it' });
  await expect.element(screen.getByLabelText('Section / subsection')).toHaveValue('5');
  expect(goOn.query()).toBeNull();
  await screen.getByLabelText('Section / subsection').selectOptions('4');
  await goOn.click();
  await expect.element(screen.getByLabelText('Findings of Castillo, Adrian')).toHaveValue('Squints');
  // One, not two: Baluyot's kept entry equals the record and drops out, while Castillo's differs
  // from the colleague's.
  await expect.element(screen.getByText('1 not saved')).toBeVisible();

  await screen.getByRole('button', { name: 'Save service list' }).click();
  // No question came up this time, as nobody in the class lacks an entry.
  await expect.element(screen.getByText('Saved for 1 learner.')).toBeVisible();
  const sent = server.requests.find(({ method }) => method === 'post');
  expect(JSON.parse(sent?.data ?? '')).toMatchObject({ records: [{ student_id: 33, findings: 'Squints' }] });
  // By this the server refuses to overwrite the colleague's entry unseen.
  expect(new URLSearchParams(sent?.headers.get(formerValuesHeader) ?? '').getAll('33')).toEqual(['']);
  await untilForgotten('Squints');
  setAuthToken(null);
  clearScope();
});
