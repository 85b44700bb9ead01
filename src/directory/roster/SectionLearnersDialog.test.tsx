/*
 * Runs the whole dialog against a test server that records requests, so the tests check both what
 * the user sees and what is sent. Before each test the server is set to answer reads with one
 * registry and to accept writes; a test replaces school.answer to play a refusal or a changed
 * class list. The open helper mounts the dialog on a given tab, and writes lists what was sent
 * apart from reads. Names in the expected texts come from the fixtures, so changing one means
 * changing both.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import type { AccessFlags } from '@/app/access/types';
import { startTestServer } from '@/app/http/testServer';
import { openInWorkspace } from '@/app/shell/testWorkspace';
import type { SectionLearnerRegistry } from '../rosterRecords';
import { SectionLearnersDialog, type SectionLearnersMode } from './SectionLearnersDialog';

const flags = {
  is_4ps_beneficiary: false,
  is_alive_learner: false,
  is_sned_recipient: false,
  is_muslim_learner: false,
  is_ip_learner: false,
};
/**
 * A one-digit id completes the twelve digits: id 3 gives 108213200003.
 */
const person = (id: number, lastname: string) => ({
  id,
  lrn: `10821320000${id}`,
  lastname,
  firstname: 'Ana',
  sex: 'Female',
});
/**
 * Two learners can be added and one is already in the class, which gives each tab something to
 * show.
 */
const registry: SectionLearnerRegistry = {
  section: { name: 'Rosal', grade_name: 'Grade 7', grade_level: 7, school_year_id: 2 },
  candidates: [person(1, 'Cruz'), person(2, 'Reyes')],
  roster: [
    {
      ...person(3, 'Santos'),
      ...flags,
      attendance_start_date: '2026-06-01',
      entry_type: 'regular',
      attendance_end_date: null,
      exit_type: null,
      exit_reason_code: null,
      exit_reason_note: null,
    },
  ],
};

let school: ReturnType<typeof startTestServer>;
const onSaved = vi.fn();
/**
 * Leaves out the loading and reloading of the registry, so the tests can compare the exact list. A
 * request without a body keeps undefined, as JSON.parse would fail on it.
 */
const writes = () =>
  school.requests
    .filter(({ method }) => method !== 'get')
    .map(({ method, url, data }) => [method, url, data && JSON.parse(data)]);

beforeEach(() => {
  onSaved.mockClear();
  // An undefined answer to a write passes as a success without a message, so the dialog shows its
  // own fixed texts.
  school = startTestServer(({ method }) => (method === 'get' ? { data: { data: registry } } : undefined));
});

/**
 * The section id 12 turns up again in the URLs the tests expect.
 */
async function open(initialMode: SectionLearnersMode, access: Partial<AccessFlags> = {}) {
  const { screen } = await openInWorkspace(
    <SectionLearnersDialog
      section={{ id: 12, section_name: 'Rosal', grade_level_id: 1 }}
      initialMode={initialMode}
      onClose={vi.fn()}
      onSaved={onSaved}
    />,
    '/sections',
    { access },
  );
  return screen;
}

test('the chosen learners are added once, and a refusal looks like one whatever its words', async () => {
  const screen = await open('search');
  // Ticked against the order of the list, Reyes before Cruz, so that the ids go out as 2, 1.
  // Position 0 in the refusal must then name Reyes, though Cruz is listed first.
  await screen.getByRole('checkbox', { name: /REYES/ }).click();
  await screen.getByRole('checkbox', { name: /CRUZ/ }).click();
  // Kept so that the second attempt can succeed.
  const answer = school.answer;
  const errors = {
    'student_ids.0': ['Already enrolled in another class.'],
    'student_ids.1': ['Already enrolled in Sampaguita.'],
  };
  school.answer = () => ({ status: 422, data: { errors } });
  const add = screen.getByRole('button', { name: 'Add 2 learners' });
  await add.click();
  // The two texts differ, so each learner gets a line of their own and the lines are joined with a
  // space.
  await expect
    .element(screen.getByRole('alert'))
    .toHaveTextContent(
      'REYES, Ana: Already enrolled in another class. CRUZ, Ana: Already enrolled in Sampaguita.',
    );
  expect(onSaved).not.toHaveBeenCalled();

  school.answer = answer;
  // Takes the element itself, as the clicks below must come without any waiting between them.
  const button = add.element() as HTMLElement;
  // Both presses fall in the same turn, before a render could disable the button.
  for (const press of [button, button]) press.click();
  // The name without a number shows that the choice was emptied.
  await expect.element(screen.getByRole('button', { name: 'Add learners' })).toBeDisabled();
  expect(onSaved).toHaveBeenCalled();
  // Two writes in all: the refused one and a single one for the double press. Neither body has an
  // enrollment_date, as no first day was given.
  expect(writes()).toEqual(Array(2).fill(['post', '/tavrel/sections/12/learners', { student_ids: [2, 1] }]));
});

type Screen = Awaited<ReturnType<typeof open>>;

async function describeNewcomer(screen: Screen) {
  // The hyphens must be gone when it is sent: 108213200099.
  await screen.getByLabelText('12-digit LRN').fill('1082-1320-0099');
  await screen.getByLabelText('Last name').fill('Peña');
  await screen.getByLabelText('First name').fill('Ñora');
  await screen.getByLabelText('Sex').selectOptions('Female');
  await screen.getByLabelText('Birthdate').fill('2013-09-01');
}

// Each row gives the tab, its button, the text after success and the way to pick or describe a
// learner. Both tabs must handle the first day alike.
test.each<[SectionLearnersMode, string, string, (screen: Screen) => Promise<void>]>([
  [
    'search',
    'Add 1 learner',
    'Learners added to the section.',
    (screen) => screen.getByRole('checkbox', { name: /REYES/ }).click(),
  ],
  ['manual', 'Enroll learner', 'Learner manually enrolled.', describeNewcomer],
])(
  'where the school needs the first day in the class, it can be given: %s',
  async (mode, button, done, choose) => {
    const screen = await open(mode);
    await choose(screen);
    // The field must not be there before the school has asked for it.
    expect(screen.getByLabelText('First day in the class').query()).toBeNull();
    const { answer } = school;
    const refusal = 'The school year is over. Give the first day in the new class.';
    // Reads still get the registry; just the write is refused. The key enrollment_date names no
    // learner, so the search tab passes this refusal on unchanged.
    school.answer = (request) =>
      request.method === 'get'
        ? answer(request)
        : { status: 422, data: { errors: { enrollment_date: [refusal] } } };
    await screen.getByRole('button', { name: button }).click();
    await expect.element(screen.getByText(refusal)).toBeVisible();
    await screen.getByLabelText('First day in the class').fill('2025-10-06');
    // The learner isn't picked or typed again: the refusal must have left everything in place.
    school.answer = answer;
    await screen.getByRole('button', { name: button }).click();
    await expect.element(screen.getByText(done)).toBeVisible();
    // Looks at the last write, since the refused one was recorded too.
    expect(writes().at(-1)?.[2]).toMatchObject({ enrollment_date: '2025-10-06' });
  },
);

test('a chosen learner whom someone else has added meanwhile can be left out again', async () => {
  const screen = await open('search');
  await screen.getByRole('checkbox', { name: /REYES/ }).click();
  await screen.getByRole('checkbox', { name: /CRUZ/ }).click();
  // From now on the registry holds Cruz alone, as if Reyes had been added elsewhere.
  school.answer = ({ method }) =>
    method === 'get'
      ? { data: { data: { ...registry, candidates: registry.candidates.slice(0, 1) } } }
      : { status: 422, data: { message: 'Reyes, Ana is already enrolled in Sampaguita.' } };
  await screen.getByRole('button', { name: 'Add 2 learners' }).click();
  // Reyes is no longer found but still chosen, and therefore moves to the top.
  await expect.element(screen.getByRole('checkbox').first()).toHaveAccessibleName(/REYES/);
  await screen.getByRole('checkbox', { name: /REYES/ }).click();
  await expect.element(screen.getByRole('button', { name: 'Add 1 learner' })).toBeEnabled();
  // Once unticked, Reyes is neither chosen nor found and leaves the list.
  expect(screen.getByRole('checkbox', { name: /REYES/ }).query()).toBeNull();
});

// The first column serves the test's name; the flag canManageRecords decides which advice is
// shown.
test.each([
  ['an adviser', false, 'the registrar moves them'],
  ['the registrar', true, 'change their section in “Students”'],
])(
  'a search that finds nobody tells %s how to get who is in another class',
  async (_, canManageRecords, way) => {
    // Set before the dialog opens, so that even the first load finds nobody.
    school.answer = () => ({ data: { data: { ...registry, candidates: [] } } });
    const screen = await open('search', { canManageRecords });
    await expect.element(screen.getByText(`in another class isn’t listed: ${way}.`)).toBeVisible();
  },
);

test('a new learner is enrolled with twelve digits, empty fields as nothing', async () => {
  const screen = await open('manual');
  await describeNewcomer(screen);
  await screen.getByRole('button', { name: 'Enroll learner' }).click();
  await expect.element(screen.getByText('Learner manually enrolled.')).toBeVisible();
  await expect.element(screen.getByLabelText('Last name')).toHaveValue('');
  // The next one is typed at once.
  await expect.element(screen.getByLabelText('12-digit LRN')).toHaveFocus();
  // Fields left empty must arrive as null, not as ''. The list is compared as a whole, so a second
  // request would fail the test too.
  expect(writes()).toEqual([
    [
      'post',
      '/tavrel/sections/12/learners/manual',
      {
        lrn: '108213200099',
        lastname: 'Peña',
        firstname: 'Ñora',
        middlename: null,
        suffix: null,
        sex: 'Female',
        birthdate: '2013-09-01',
        contact_number: null,
        email: null,
        enrollment_status: 'enrolled',
      },
    ],
  ]);
});

// Two ways of keeping are tested: the typed draft lives in a form that stays mounted, the ticked
// learners in the state that the dialog holds for its tabs.
test('what was typed and chosen is still there after a look at another tab', async () => {
  const screen = await open('search');
  await screen.getByRole('checkbox', { name: /REYES/ }).click();
  await screen.getByRole('tab', { name: 'Manual enrollment' }).click();
  await screen.getByLabelText('Last name').fill('Peña');
  await screen.getByRole('tab', { name: 'Current roster' }).click();
  // Hidden, but it must still be in the document, or the typed name would be gone.
  await expect.element(screen.getByLabelText('Last name')).not.toBeVisible();
  // Closing with something typed asks first, and declining must keep the draft as well.
  await screen.getByRole('button', { name: 'Close dialog' }).click();
  await screen.getByRole('button', { name: 'Keep editing' }).click();
  await screen.getByRole('tab', { name: 'Manual enrollment' }).click();
  await expect.element(screen.getByLabelText('Last name')).toHaveValue('Peña');
  await expect.element(screen.getByLabelText('Last name')).toBeVisible();
  await screen.getByRole('tab', { name: 'Search existing learners' }).click();
  await expect.element(screen.getByRole('button', { name: 'Add 1 learner' })).toBeEnabled();
});

test('a tick is saved at once, a tag is removed after a question', async () => {
  const screen = await open('roster');
  await screen.getByRole('checkbox', { name: 'SANTOS, Ana: SNED recipient' }).click();
  await expect.element(screen.getByText('SANTOS, Ana: information saved.')).toBeVisible();
  await screen.getByRole('button', { name: 'Remove learner SANTOS, Ana' }).click();
  // An exact match is needed, because 'Remove' is also part of the name 'Remove learner SANTOS,
  // Ana'.
  await screen.getByRole('button', { name: 'Remove', exact: true }).click();
  await expect.element(screen.getByText('Learner removed from the section roster.')).toBeVisible();
  // The tick sends just the flag that changed, and the removal has no body.
  expect(writes()).toEqual([
    ['put', '/tavrel/students/3/other-information', { is_sned_recipient: true }],
    ['delete', '/tavrel/sections/12/learners/3', undefined],
  ]);
});

test('a learner whose dropout is taken back stays, without a last day', async () => {
  const [santos] = registry.roster;
  // Laid over the learner from the registry, this gives a dropout on record with a last day.
  const left = { attendance_end_date: '2027-01-07', exit_type: 'dropped_out', exit_reason_code: 'b.1' };
  school.answer = ({ method }) =>
    method === 'get' ? { data: { data: { ...registry, roster: [{ ...santos, ...left }] } } } : undefined;
  const screen = await open('roster');
  await screen.getByRole('button', { name: /Review dropout/ }).click();
  await screen.getByLabelText('Exit classification').selectOptions('Still enrolled');
  await screen.getByRole('button', { name: 'Save attendance scope' }).click();
  // Waits for the request, so that the next line doesn't read an empty list.
  await expect.poll(writes).toHaveLength(1);
  // The stored last day must go along with the exit, although the user changed the exit alone.
  expect(writes()[0]?.[2]).toMatchObject({ attendance_end_date: null, exit_type: null });
  await expect.element(screen.getByText('The attendance dates of Ana Santos are saved.')).toBeVisible();
});

test('the search says that it lists only the first of very many', async () => {
  // Ids start at 10, clear of the three in the registry. The 200 entries are as many as the
  // expected text names.
  const candidates = Array.from({ length: 200 }, (_, id) => person(id + 10, `Abad ${id}`));
  school.answer = () => ({ data: { data: { ...registry, candidates } } });
  const screen = await open('search');
  await expect
    .element(screen.getByText('The first 200 are listed. Type more of the name to see the others.'))
    .toBeInTheDocument();
});
