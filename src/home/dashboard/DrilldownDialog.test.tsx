/*
 * Runs the drilldown dialog in a real browser against a test server. A small page offers one
 * button per drilldown and shares its state with the dialog, so the tests go the way of a user:
 * press a card, work in the dialog, close it, open another. The fixtures are built so that counts,
 * ids and names can be worked out by hand. What the tests pin down is which choices survive from
 * one card to the next, where rows and links lead, and how late or failed replies are met.
 */
import { beforeEach, expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import type { AccessFlags } from '@/app/access/types';
import { type SentRequest, startTestServer } from '@/app/http/testServer';
import { openInWorkspace } from '@/app/shell/testWorkspace';
import { DrilldownDialog } from './DrilldownDialog';
import type { DashboardDrilldown } from './drilldown';
import { DrilldownProvider, useDrilldownState } from './drilldownContext';
import type { DashboardData, DashboardLearner, DashboardLoad } from './records';

beforeEach(() => page.viewport(1280, 800));

/**
 * Grades run from 7 to 12 in turn, so each has 500 of the 3,000 learners. Index 2 gives Learner 3
 * with LRN 100000000003, Grade 9, Section 9-2 and section id 92. The base section leaves out the
 * last digit, so "Section 8" covers all 500 learners of Grade 8.
 */
const learners = Array.from({ length: 3000 }, (_, index): DashboardLearner => {
  const grade_level = 7 + (index % 6);
  return {
    id: index + 1,
    name: `Learner ${index + 1}`,
    lrn: String(100000000001 + index),
    sex: index % 2 ? 'Female' : 'Male',
    grade: `Grade ${grade_level}`,
    grade_level,
    section: `Section ${grade_level}-${index % 9}`,
    base_section: `Section ${grade_level}`,
    section_id: grade_level * 10 + (index % 9),
    profile_photo_ready: false,
  };
});
/**
 * The id and period return in the class record link, and the two grade counts in the row text that
 * the test presses.
 */
const load: DashboardLoad = {
  id: 5,
  period: 2,
  teacher: 'Ana Abad',
  subject: { name: 'Science', type: 'core_subject', curriculum: 'matatag' },
  section: { name: 'Narra', grade: 'Grade 8' },
  grade_status: { finalized: 30, not_final: 12 },
};
/**
 * Teacher 12 comes second on purpose: a dialog that took the first teacher as default would fail.
 * The only subject in scope has id 1, which keeps Biology, id 2, out of the family's list.
 */
const data: DashboardData = {
  metrics: {},
  charts: { learner_sex: [{ label: 'Male', total: 1500 }] },
  scoped_learners: learners,
  scoped_loads: [load],
  scoped_teachers: [
    { id: 11, name: 'Ana Abad' },
    { id: 12, name: 'Ben Cruz' },
  ],
  scoped_subjects: [{ id: 1, sections: ['Narra'], teachers: ['Ana Abad'] }],
};

/**
 * Labels serve as button names and React keys, so they must differ. One begins with the whole of
 * another, which is why `open` matches names exactly.
 */
const drilldowns: DashboardDrilldown[] = [
  { kind: 'metric', key: 'learners', label: 'Active learners' },
  { kind: 'chart', key: 'learner_sex', label: 'Active learners by sex' },
  { kind: 'metric', key: 'pending_grades', label: 'Grades not yet final' },
  { kind: 'metric', key: 'teachers', label: 'My teachers' },
  { kind: 'metric', key: 'subjects', label: 'My subjects' },
];

function Page() {
  const state = useDrilldownState();
  return (
    <>
      {drilldowns.map((drilldown) => (
        <button key={drilldown.label} type="button" onClick={() => state.open(drilldown)}>
          {drilldown.label}
        </button>
      ))}
      <DrilldownDialog state={state} data={data} />
    </>
  );
}

const dashboard = (
  <DrilldownProvider>
    <Page />
  </DrilldownProvider>
);

async function openPage(
  answer: Parameters<typeof startTestServer>[0] = () => undefined,
  access: Partial<AccessFlags> = {},
) {
  // By default the server function returns nothing and no access flag is changed; a test passes
  // only what it depends on.
  const server = startTestServer(answer);
  const { screen, router } = await openInWorkspace(dashboard, '/', {
    access,
    context: { teacher: { id: 12 } },
  });
  // Locators search again at each use, so this one can be made before any dialog is open.
  const dialog = screen.getByRole('dialog');
  const open = (name: string) => screen.getByRole('button', { name, exact: true }).click();
  const close = () => dialog.getByRole('button', { name: 'Close dialog' }).click();
  return { server, screen, router, dialog, open, close };
}

test('the learner list narrows by grade, section and text, and forgets it for the next card', async () => {
  const { dialog, open, close } = await openPage();
  await open('Active learners');
  await expect.element(dialog.getByText('1–15 of 3,000 records')).toBeVisible();
  await dialog.getByLabelText('Grade level').selectOptions('Grade 8');
  await dialog.getByLabelText('Section', { exact: true }).selectOptions('Section 8');
  // Goes to the second page of 15, so that the later filters also have to cope with a page number
  // that is too high for their results.
  await dialog.getByRole('button', { name: '2', exact: true }).click();
  await expect.element(dialog.getByText('16–30 of 500 records')).toBeVisible();
  await dialog.getByLabelText('Grade level').selectOptions('Grade 9');
  // "Section 8" has no learners in Grade 9, so the change of grade must drop it.
  await expect.element(dialog.getByLabelText('Section', { exact: true })).toHaveValue('');
  // This LRN belongs to Learner 3, who is in Grade 9, so the match passes the grade filter that is
  // still set.
  await dialog.getByRole('searchbox').fill('100000000003');
  await expect.element(dialog.getByRole('row', { name: /Learner 3/ })).toBeVisible();
  await dialog.getByRole('searchbox').fill('nobody');
  await expect.element(dialog.getByText('No learners match these filters.')).toBeVisible();
  await close();

  // Opening a chart leaves the shared view as it was, so the search text is still there. Opening a
  // metric, as below, resets it.
  await open('Active learners by sex');
  await expect.element(dialog.getByRole('searchbox')).toHaveValue('nobody');
  await close();
  await open('Active learners');
  await expect.element(dialog.getByRole('searchbox')).toHaveValue('');
  await expect.element(dialog.getByText('1–15 of 3,000 records')).toBeVisible();
});

test('a learner’s row leads to the profile, its button to the quick view', async () => {
  // Each request gets a 404, so the quick view has to show its error.
  const { router, dialog, open } = await openPage(() => ({ status: 404, data: {} }));
  await open('Active learners');
  await dialog.getByRole('button', { name: 'Quick view of Learner 2', exact: true }).click();
  await expect.element(dialog.getByText('The learner quick view could not be loaded.')).toBeVisible();
  // The button sits inside a row that is itself a way to the profile; pressing it must not set off
  // the row as well.
  expect(router.state.location.pathname).toBe('/');
  await userEvent.keyboard('{Escape}');

  await open('Active learners');
  // The space after the 2 keeps out names such as Learner 20.
  const row = dialog.getByRole('row', { name: /Learner 2 / }).first();
  (row.element() as HTMLElement).focus();
  // The row must work from the keyboard too: with the focus on it, the space bar leads to the
  // profile.
  await userEvent.keyboard(' ');
  await expect.poll(() => router.state.location.pathname).toBe('/students/2');
});

test('a teaching load opens with its figures and leads to its class record', async () => {
  const { dialog, open } = await openPage();
  await open('Grades not yet final');
  await dialog.getByText('30 final · 12 not final').click();
  await expect.element(dialog.getByText('MATATAG')).toBeVisible();
  await expect
    .element(dialog.getByRole('link', { name: 'Open class record' }))
    .toHaveAttribute('href', '/class-record?load=5&period=2');
});

test('the program of the teacher and term chosen last is shown, and the term stays', async () => {
  // The promise runs its function at once, so `answerFirst` is the real resolver before any
  // request can wait for it.
  let answerFirst = () => {};
  const first = new Promise<void>((resolve) => {
    answerFirst = resolve;
  });
  // Replies for term 1 wait until they are released, the others come at once. Each subject is
  // named after the last part of its address and its term, so "12 in term 3" proves which request
  // is on screen.
  const program = async ({ url, params }: SentRequest) => {
    if (params?.period === 1) await first;
    const subject = { id: 1, name: `${url?.split('/').at(-1)} in term ${params?.period}` };
    const entry = { id: 1, day: 'Monday', time_start: '08:00', time_end: '09:00', subject };
    return { data: { data: { entries: [entry] } } };
  };
  const { dialog, open, close } = await openPage(program, { isFamily: true });
  await open('My teachers');
  await expect.element(dialog.getByLabelText('Teacher')).toHaveValue('12');
  await dialog.getByLabelText('Term').selectOptions('Term 3');
  await expect.element(dialog.getByText('12 in term 3').first()).toBeVisible();
  // Releases the term 1 replies only after term 3 is shown, so they arrive out of order.
  answerFirst();
  await dialog.getByLabelText('Teacher').selectOptions('Ana Abad');
  await expect.element(dialog.getByText('11 in term 3').first()).toBeVisible();
  await close();

  // Opening the card again returns to the default teacher, 12, but keeps term 3, because the reset
  // leaves the term out.
  await open('My teachers');
  await expect.element(dialog.getByText('12 in term 3').first()).toBeVisible();
  await expect
    .element(dialog.getByRole('link', { name: 'Open my teachers' }))
    .toHaveAttribute('href', '/class-program');
});

test('a family finds the subjects of its own children, as many as the card counts', async () => {
  // The catalog offers two subjects, but only id 1 is in the dashboard's scope, so the dialog must
  // count one.
  const subjects = ['Science 8', 'Biology'].map((name, index) => ({
    id: index + 1,
    name,
    curriculum: 'matatag',
  }));
  const { dialog, open } = await openPage(() => ({ data: { data: { data: subjects } } }), { isFamily: true });
  await open('My subjects');
  await expect.element(dialog.getByRole('button', { name: 'All subjects 1' })).toBeVisible();
  await expect.element(dialog.getByRole('button', { name: /Science 8/ })).toBeVisible();
  // This check doesn't wait. It must follow the one for Science 8, or it would pass before the
  // list has loaded.
  expect(dialog.getByText('Biology').elements()).toHaveLength(0);
});
