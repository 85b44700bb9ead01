/*
 * Runs the record form in a browser against a fake server and a fake save function. The tests
 * cover errors behind hidden tabs, sections that follow their grade, teacher data that arrives
 * late, senior high school placement, kept drafts and the questions asked before changes are lost.
 * Server replies wait until a test calls answerNow, so a test decides whether loading ends before
 * or after the user acts. What the form would send is read from the calls of onSave.
 */
import { MemoryRouter } from 'react-router';
import { beforeEach, expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { setAuthToken } from '@/app/http/apiClient';
import { PartlySaved } from '@/app/http/reply';
import { alignScopeWithUser } from '@/app/http/schoolScope';
import { RequestError } from '@/app/http/send';
import { startTestServer } from '@/app/http/testServer';
import { untilKept } from '@/app/saving/testTexts';
import { openInWorkspace } from '@/app/shell/testWorkspace';
import { directoryEntityFields } from './entityFields';
import { noFormOptions } from './form/options';
import { MasterRecordForm } from './MasterRecordForm';
import type { DirectoryType } from './records';

/**
 * Succeeds unless a test queues a rejection for the next call. The declared parameter gives
 * mock.calls a typed payload to read.
 */
const onSave = vi.fn(async (_payload: object) => {});
const onClose = vi.fn();
/**
 * Replaced before each test by the function that releases that test's replies.
 */
let answerNow = () => {};

// The mocks are shared by the whole file, so their calls are cleared here; otherwise
// toHaveBeenCalledOnce and calls[0] would see those of earlier tests.
beforeEach(() => {
  onSave.mockClear();
  onClose.mockClear();
  // The callback of a Promise runs at once, so answerNow is ready before the test body starts. A
  // test that doesn't call it leaves its requests unanswered.
  const waits = new Promise<void>((resolve) => {
    answerNow = resolve;
  });
  // Replies by exact URL. The teacher and the learner with stored data both have id 3, so a test
  // that needs these answers must open a record with that id.
  const replies: Record<string, object> = {
    '/tavrel/teacher-designations': {
      catalog: [{ key: 'class_adviser', name: 'Class Adviser' }],
      teachers: [{ id: 3, designations: [{ key: 'class_adviser', name: 'Class Adviser' }] }],
    },
    '/tavrel/teacher-subject-areas/3': { areas: [{ key: 'science', name: 'Science', sources: [] }] },
    '/tavrel/teacher-catalogs': { positions: [], subject_areas: [] },
    '/tavrel/students/3/other-information': {},
  };
  // A put is answered with the body it sent, as though the server had stored it unchanged. Other
  // requests look up their URL, and one that isn't listed gets undefined as its data.
  startTestServer(async ({ method, url, data }) => {
    await waits;
    return { data: { data: method === 'put' ? JSON.parse(data ?? '') : replies[url] } };
  });
});

/**
 * The grade ids are not the levels: 11 - 6 gives id 5 and 12 - 6 gives id 6, so a section with
 * grade_level_id 6 is in Grade 12. Track 2, strand 3 and specialization 1 form one chain. The two
 * learner sections are in Grades 7 and 8, one each, so a filtered list holds exactly one of them.
 */
const formOf = (type: DirectoryType, record: Record<string, unknown>) => (
  <MasterRecordForm
    config={directoryEntityFields[type]}
    record={record}
    options={{
      ...noFormOptions,
      grades: [11, 12].map((level) => ({ id: level - 6, name: `Grade ${level}`, level })),
      tracks: [{ id: 2, code: 'TVL', name: 'Technical' }],
      strands: [{ id: 3, code: 'ICT', name: 'ICT', track_id: 2 }],
      specializations: [{ id: 1, code: 'CSS', name: 'Computer Servicing', strand_id: 3 }],
      sections: [
        { id: 11, section_name: 'Rosal', grade_level_id: 1, grade_level: 7 },
        { id: 12, section_name: 'Narra', grade_level_id: 2, grade_level: 8 },
      ],
      schoolYear: { is_current: true },
    }}
    save={onSave}
    onSaved={vi.fn()}
    onClose={onClose}
  />
);
const open = (type: DirectoryType, record: Record<string, unknown>) =>
  render(<MemoryRouter>{formOf(type, record)}</MemoryRouter>);

// The form opens on the personal tab with that tab filled in. Grade level is empty and stands
// under Enrollment, so the form has to change tabs before the field can take the focus.
test('what is missing behind another tab comes into sight, and nothing is sent', async () => {
  const screen = await open('students', {
    lrn: '108213200052',
    lastname: 'Cruz',
    firstname: 'Ana',
    sex: 'f',
    birthdate: '2013-01-01',
  });
  await screen.getByRole('button', { name: 'Save Student' }).click();
  await expect.element(screen.getByLabelText('Grade level')).toBeVisible();
  await expect.element(screen.getByLabelText('Grade level')).toHaveFocus();
  expect(onSave).not.toHaveBeenCalled();
});

test('an LRN may be typed or pasted with dashes', async () => {
  const screen = await open('students', {});
  const lrn = screen.getByLabelText('LRN');
  // Twelve digits and two dashes go in; the field keeps the twelve digits.
  await lrn.fill('1082-2120-0999');
  await expect.element(lrn).toHaveValue('108221200999');
});

test('a learner is offered the sections of the chosen grade, and keeps none of another', async () => {
  const screen = await open('students', { grade_level: 7, section_id: 11 });
  await screen.getByRole('tab', { name: 'Enrollment' }).click();
  const section = screen.getByLabelText('Section');
  // The text of a select is that of its options run together, here "Select" and "Grade 7 - Rosal".
  // The anchors at both ends prove that Narra isn't offered.
  await expect.element(section).toHaveTextContent(/^SelectGrade 7 - Rosal$/);
  await screen.getByLabelText('Grade level').selectOptions('Grade 8');
  await expect.element(section).toHaveTextContent(/^SelectGrade 8 - Narra$/);
  // Section 11 belongs to Grade 7, so choosing Grade 8 empties it instead of leaving an id that
  // the list no longer has.
  await expect.element(section).toHaveValue('');
});

test('what the server refuses behind another tab comes into sight, with all that was typed', async () => {
  // The two errors lie behind different tabs. Enrollment comes before Contact, so the section is
  // shown and focused first, and the email error waits under its own tab.
  const errors = { email: ['Email must be a text.'], section_id: ['This section belongs to Grade 8.'] };
  onSave.mockRejectedValueOnce(new RequestError('', { status: 422, data: { errors } }));
  const screen = await open('students', {
    id: 4,
    lrn: '108213200052',
    lastname: 'Cruz',
    firstname: 'Ana',
    sex: 'f',
    birthdate: '2013-01-01',
    grade_level: 7,
    section_id: 12,
    enrollment_status: 'enrolled',
  });
  // Typed before the refusal and looked up again at the end, to show that a failed save and the
  // changes of tab leave the draft as it was.
  await screen.getByLabelText('Middle name').fill('Reyes');
  await screen.getByRole('button', { name: 'Save Student' }).click();
  await expect.element(screen.getByText('This section belongs to Grade 8.')).toBeVisible();
  await expect.element(screen.getByLabelText('Section')).toHaveFocus();
  await screen.getByRole('tab', { name: 'Contact' }).click();
  await expect.element(screen.getByText('Email must be a text.')).toBeVisible();
  await screen.getByRole('tab', { name: 'Personal information' }).click();
  await expect.element(screen.getByLabelText('Middle name')).toHaveValue('Reyes');
});

test('what is refused after the record is saved stands by its field, and that the record is saved is said', async () => {
  // The server names the field "areas", which no field of the form is called; the error must still
  // land at the subject area.
  const cause = new RequestError('', { status: 422, data: { errors: { areas: ['No such area.'] } } });
  onSave.mockRejectedValueOnce(new PartlySaved('The main record was saved. No such area.', {}, cause));
  // The replies are released before the form opens, as this test is about saving and not about
  // late data.
  answerNow();
  const screen = await open('teachers', { id: 3, lastname: 'Reyes', firstname: 'Ben', subject_area: 'Math' });
  await screen.getByRole('button', { name: 'Save Teacher' }).click();
  const area = screen.getByLabelText('Subject area / department');
  await expect.element(area).toHaveAccessibleDescription('No such area.');
  await expect.element(area).toHaveFocus();
  await expect.element(screen.getByText(/^The main record was saved\./)).toBeVisible();
});

// The replies are held while English is chosen. The stored area is Science and the record says
// Math, so a late answer that overwrote the choice would show.
test('a subject area that was chosen stays when the stored one arrives late', async () => {
  const screen = await open('teachers', { id: 3, lastname: 'Reyes', firstname: 'Ben', subject_area: 'Math' });
  await screen.getByLabelText('Subject area / department').selectOptions('English');
  answerNow();
  // The designation comes only from the server's reply, so seeing it proves that the reply has
  // arrived. Checking the subject area before that could pass too early.
  await expect.element(screen.getByLabelText('Designation 1')).toHaveDisplayValue('Class Adviser');
  await expect.element(screen.getByLabelText('Subject area / department')).toHaveDisplayValue('English');
  await screen.getByRole('button', { name: 'Save Teacher' }).click();
  const [payload] = onSave.mock.calls[0] ?? [];
  expect(payload).toMatchObject({ designation: 'Class Adviser', _subject_area_keys: ['english'] });
  // The designation is still the stored one, so it isn't sent to be stored again beside the
  // record.
  expect(payload).not.toHaveProperty('_designations');
});

test('Escape closes the suggestions for a degree, not the form', async () => {
  const screen = await open('teachers', {});
  await screen.getByRole('button', { name: 'Add undergraduate degree' }).click();
  await screen.getByRole('combobox', { name: 'Degree / course' }).fill('bsed');
  // The typed "bsed" finds the option by the abbreviation within its name, whatever the case.
  const suggestion = screen.getByRole('option', { name: 'Bachelor of Secondary Education (BSEd)' });
  await expect.element(suggestion).toBeVisible();
  await userEvent.keyboard('{Escape}');
  await expect.element(suggestion).not.toBeInTheDocument();
  // The question would appear if Escape had also reached the dialog, since the form has changes by
  // now.
  expect(screen.getByText('Close without saving?').elements()).toEqual([]);
});

// Grade id 6 is level 12, which is high enough for the placement fields. The strand belongs to the
// track and the specialization to the strand, so they are chosen in that order.
test('a section of Grade 12 is placed down to its specialization, anew after another track', async () => {
  const screen = await open('sections', { section_name: 'Rizal (CSS)', grade_level_id: 6 });
  await screen.getByLabelText('Track').selectOptions('Technical');
  await screen.getByLabelText('Strand').selectOptions('ICT — ICT');
  await screen.getByLabelText('Specialization').fill('css');
  await screen.getByRole('button', { name: 'Save Section' }).click();
  // The typed "css" becomes the specialization with id 1. The ids are texts because they come from
  // form fields. The form stays open after saving, as onSaved is a mock, so the same one can be
  // changed and saved again.
  expect(onSave.mock.lastCall?.[0]).toMatchObject({ track_id: '2', strand_id: '3', specialization_id: '1' });
  await screen.getByLabelText('Track').selectOptions('No pathway assigned');
  await screen.getByRole('button', { name: 'Save Section' }).click();
  // Taking away the track must empty what hangs on it, or the section would keep a strand without
  // a track.
  expect(onSave.mock.lastCall?.[0]).toMatchObject({ track_id: '', strand_id: '', specialization_id: '' });
});

// The stored code "k12" belongs to the placement in Grade 12. The change of grade must send null,
// since leaving the key out wouldn't say that it is to be removed.
test('a section of Grade 12 that becomes one of Grade 11 leaves the former curriculum', async () => {
  const section = { id: 4, section_name: 'Rizal (ICT)', grade_level_id: 6, curriculum_code: 'k12' };
  const screen = await open('sections', section);
  await screen.getByLabelText('Grade level').selectOptions('Grade 11');
  await expect.element(screen.getByText('Strengthened SHS curriculum placement')).toBeVisible();
  await screen.getByRole('button', { name: 'Save Section' }).click();
  expect(onSave.mock.lastCall?.[0]).toMatchObject({ curriculum_code: null });
});

// Each half leaves a form without saving, opens the same record again and takes up the kept draft.
// The first does so for a section, the second for a teacher, whose choices are also stored beside
// the record.
test('an unfinished placement or appointment is gone on with as it was chosen', async () => {
  answerNow();
  setAuthToken('token');
  alignScopeWithUser({ id: 82, school_id: 1 });
  const section = { section_name: 'Rizal (CSS)', grade_level_id: 6 };
  let screen = await open('sections', section);
  await screen.getByLabelText('Track').selectOptions('Technical');
  await screen.getByLabelText('Strand').selectOptions('ICT — ICT');
  await screen.getByLabelText('Specialization').fill('css');
  await screen.unmount();
  // The draft has to be stored before the next form opens, or there would be nothing to go on
  // with.
  await untilKept('css');
  screen = await open('sections', section);
  await screen.getByRole('button', { name: 'Go on with it' }).click();
  await expect.element(screen.getByLabelText('Strand')).toHaveDisplayValue('ICT — ICT');
  await expect.element(screen.getByLabelText('Specialization')).toHaveValue('css');
  // No specialization in the options matches "welding", so the form itself refuses and the save
  // function isn't reached.
  await screen.getByLabelText('Specialization').fill('welding');
  await screen.getByRole('button', { name: 'Save Section' }).click();
  await expect.element(screen.getByText(/^Select a valid specialization/)).toBeVisible();
  expect(onSave).not.toHaveBeenCalled();
  await screen.unmount();

  const teacher = { id: 3, lastname: 'Reyes', firstname: 'Ben', subject_area: 'Math' };
  screen = await open('teachers', teacher);
  await screen.getByLabelText('Subject area / department').selectOptions('English');
  await screen.getByLabelText('Designation 1').selectOptions('Department Head');
  await screen.unmount();
  // Waits for the later of the two choices; once it is kept, the subject area chosen before it is
  // too.
  await untilKept('Department Head');
  screen = await open('teachers', teacher);
  await screen.getByRole('button', { name: 'Go on with it' }).click();
  await expect.element(screen.getByLabelText('Subject area / department')).toHaveDisplayValue('English');
  await expect.element(screen.getByLabelText('Designation 1')).toHaveDisplayValue('Department Head');
  await screen.getByRole('button', { name: 'Save Teacher' }).click();
  const [payload] = onSave.mock.lastCall ?? [];
  // Here the designation differs from the stored "Class Adviser", so the list under _designations
  // is sent, unlike in the test where it was left alone.
  expect(payload).toMatchObject({
    designation: 'Department Head',
    _designations: [{ name: 'Department Head' }],
    _subject_area_keys: ['english'],
  });
  // A key of the draft's own must not slip into what is sent.
  expect(payload).not.toHaveProperty('chosen_designations');
});

test('a subject of Senior High School names its terms', async () => {
  const screen = await open('subjects', { code: 'GM', name: 'General Mathematics', curriculum: 'sshs' });
  // One click on each term leaves none chosen, as the alert below shows; so all three are ticked
  // when such a subject opens.
  for (const term of ['Term 1', 'Term 2', 'Term 3']) await screen.getByLabelText(term).click();
  await screen.getByRole('button', { name: 'Save Subject' }).click();
  await expect.element(screen.getByRole('alert')).toHaveTextContent('Select at least one offered term.');
  expect(onSave).not.toHaveBeenCalled();
});

/**
 * Has no grade and no section. As a stored learner in no class, she can be saved without the
 * enrollment fields, so the tests below aren't stopped by them. Her id matches the reply for other
 * information.
 */
const ana = {
  id: 3,
  lrn: '108240990001',
  lastname: 'Reyes',
  firstname: 'Ana',
  sex: 'Female',
  birthdate: '2013-05-05',
};

// The learner information has its own button and request. After that save the dialog must no
// longer count the tick as unsaved, so one press on close calls onClose directly.
test('a form closes without a question once its other information is saved', async () => {
  answerNow();
  const { screen } = await openInWorkspace(formOf('students', ana), '/students');
  await screen.getByRole('tab', { name: 'Other information' }).click();
  await screen.getByRole('checkbox', { name: '4Ps household beneficiary' }).click();
  await screen.getByRole('button', { name: 'Save learner information' }).click();
  await expect.element(screen.getByText('Learner information saved.')).toBeVisible();
  await screen.getByRole('button', { name: 'Close dialog' }).click();
  expect(onClose).toHaveBeenCalledOnce();
});

test('what was ticked behind another tab stays there, and is dropped only after a question', async () => {
  // Reads screen only when it is called, which is after the constant below has been set.
  const isOpen = (name: string) => screen.getByRole('tab', { name }).click();
  answerNow();
  const { screen } = await openInWorkspace(formOf('students', ana), '/students');
  await isOpen('Other information');
  const tick = screen.getByRole('checkbox', { name: '4Ps household beneficiary' });
  await tick.click();
  await isOpen('Personal information');
  await screen.getByRole('button', { name: 'Save Student' }).click();
  // Cancelling must stop the save and also leave the tick in place, which the next steps check.
  await screen.getByRole('dialog', { name: 'Save without' }).getByRole('button', { name: 'Cancel' }).click();
  expect(onSave).not.toHaveBeenCalled();
  await isOpen('Other information');
  await expect.element(tick).toBeChecked();
  await isOpen('Personal information');
  await screen.getByRole('button', { name: 'Save Student' }).click();
  await screen.getByRole('button', { name: 'Save without it' }).click();
  // The save starts only after the answer to the question has been passed on, so the call is
  // waited for and not expected at once.
  await expect.poll(() => onSave.mock.calls).toHaveLength(1);
});
