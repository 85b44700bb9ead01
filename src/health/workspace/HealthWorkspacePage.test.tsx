/*
 * Runs the health page in a browser against a test server whose answers depend on the page asked
 * for and on whether options is 0. Each test gives the permissions and learners, opens the page at
 * an address, and then looks at the screen, the requests or the focus. The server does not filter,
 * so what a filter does is read from the requests and the fields.
 */
import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { startTestServer } from '@/app/http/testServer';
import { openInWorkspace } from '@/app/shell/testWorkspace';
import type { HealthLearner, HealthPermissions } from '../records';
import { HealthWorkspacePage } from './HealthWorkspacePage';

const learner = (id: number, name: string) =>
  ({
    id,
    name,
    lrn: `10000${id}`,
    section_id: 4,
    section_name: 'Rosal',
    grade_level: 7,
    health: null,
    profile_photo_ready: false,
  }) as HealthLearner;

/** The server's answer, whose list has the learners given; everyone in the scope comes only when asked for. */
function startHealthServer(permissions: Partial<HealthPermissions>, everyone: HealthLearner[]) {
  return startTestServer(({ url, params }) => {
    // Whatever else is asked for gets the same empty lists, so one handler is enough for all
    // requests.
    if (url !== '/health/workspace') return { data: { data: { history: [], services: [], medicines: [] } } };
    const { options, page = 1 } = params as { options?: 0; page?: number };
    // One learner makes a page: of two learners, page 2 is slice(1, 2), the second one, and
    // last_page is 2. The total is 20 for each learner, so two give 40.
    const data = {
      permissions,
      terms: [{ term: 1, start_date: '2000-01-01', end_date: '2100-12-31' }],
      sections: [{ id: 4, name: 'Rosal', grade_level: 7 }],
      summary: { learners: 21, measured: 20, unmeasured: 1, at_risk: 3, coverage: 95.2 },
      charts: { bmi_distribution: [], coverage: [] },
      evidence: null,
      students: everyone.slice(page - 1, page),
      ...(options !== 0 && { student_options: everyone }),
      pagination: { page, last_page: everyone.length, total: everyone.length * 20, from: 1, to: 1 },
    };
    return { data: { data } };
  });
}

const everyone = [learner(31, 'Reyes, Ana'), learner(32, 'Santos, Ben')];

test('the list behind a figure has the learners whom the page counts', async () => {
  const { requests } = startHealthServer({ can_edit_scoped: true }, everyone);
  const { screen } = await openInWorkspace(
    <HealthWorkspacePage />,
    '/health?term=2&grade=7&sex=F&bmi_status=measured&remark_status=with_remarks',
  );
  await screen.getByRole('button', { name: '3 Review needed' }).click();
  const dialog = screen.getByRole('dialog', { name: 'Review needed' });
  // The 40 is the server's total, 2 × 20; the reply itself has one row, so counting rows would
  // give 1.
  await expect.element(dialog.getByText('40 matching learners')).toBeVisible();
  // The status of the figure, review, takes the place of measured from the address, while term,
  // grade and sex are carried over. The list of everyone isn't asked for again, hence options 0.
  expect(requests.at(-1)?.params).toMatchObject({
    term: '2',
    grade: '7',
    sex: 'F',
    bmi_status: 'review',
    options: 0,
  });
  // filtersBehind empties the remark filter for this figure, and an empty filter is expected to be
  // left out of the request.
  expect(requests.at(-1)?.params).not.toHaveProperty('remark_status');
  await expect.element(dialog.getByLabelText('Sex')).toHaveValue('F');
  // The figure decides the status, so the dialog offers no field for it.
  expect(dialog.getByLabelText('BMI record').elements()).toHaveLength(0);
});

// Learner 32 is on the second page, so a link has to find its learner in the list of everyone and
// not in the rows. Two cases open nothing: adding without can_edit_scoped, and 99, which is
// nobody's id.
test.each([
  { link: 'student=32', dialog: 'Santos, Ben', may: false },
  { link: 'student=32&action=add', dialog: 'Add measurement', may: true },
  { link: 'student=32&action=add', dialog: null, may: false },
  { link: 'student=99', dialog: null, may: true },
])('the link $link opens $dialog', async ({ link, dialog, may }) => {
  startHealthServer({ can_edit_scoped: may }, everyone);
  const { screen } = await openInWorkspace(<HealthWorkspacePage />, `/health?${link}`);
  // A link is followed only once the list is here. Without this wait, the check that no dialog is
  // open could pass too early.
  await expect.element(screen.getByText('Reyes, Ana')).toBeVisible();
  if (dialog) await expect.element(screen.getByRole('dialog', { name: dialog })).toBeVisible();
  else expect(screen.getByRole('dialog').elements()).toHaveLength(0);
});

test('a learner without a class in the school year sees no page of the staff', async () => {
  // The reply has no personal part, and can_self_measure alone is not enough for the button to be
  // there.
  startHealthServer({ personal_view: true, can_self_measure: true }, []);
  const { screen } = await openInWorkspace(<HealthWorkspacePage />, '/health');
  await expect.element(screen.getByRole('heading', { name: 'My Health Record' })).toBeVisible();
  await expect.element(screen.getByText('No class in this school year')).toBeVisible();
  expect(screen.getByRole('button', { name: 'Add measurement' }).elements()).toHaveLength(0);
});

test('who was enrolled while the page was open can be measured too', async () => {
  // slice makes a new array, so that the learner added below doesn't get into the list that other
  // tests share.
  const enrolled = everyone.slice(1);
  startHealthServer({ can_edit_scoped: true }, enrolled);
  const { screen, router } = await openInWorkspace(<HealthWorkspacePage />, '/health');
  await expect.element(screen.getByText('Santos, Ben')).toBeVisible();
  // The server reads this same array at each request, so its next answer has the new learner
  // first.
  enrolled.unshift(learner(33, 'Abad, Eva'));
  // Another filter causes another request, now with options 0. The list of everyone is not sent
  // again, so the form can know the newcomer only from the rows.
  await router.navigate('/health?sex=F');
  await screen.getByRole('row', { name: 'Abad, Eva' }).getByRole('button', { name: 'Measure' }).click();
  await expect.element(screen.getByRole('combobox', { name: 'Learner' })).toHaveValue('Abad, Eva · Rosal');
});

test('who was in the class at the end of a former term is listed, and looked after elsewhere', async () => {
  const { requests } = startHealthServer({ can_edit_scoped: true }, [
    { ...learner(31, 'Reyes, Ana'), has_left: true },
  ]);
  const { screen } = await openInWorkspace(<HealthWorkspacePage />, '/health?term=1');
  const row = screen.getByRole('row', { name: 'Reyes, Ana' });
  await expect.element(row).toHaveTextContent('Not in the class now');
  // Neither measuring nor the history is offered in the row, and the press below must not open
  // anything either.
  expect(row.getByRole('button').elements()).toHaveLength(0);
  await row.click();
  expect(requests.filter(({ url }) => url !== '/health/workspace')).toEqual([]);
});

test('after the last learner of a page, the first of the next one is measured', async () => {
  startHealthServer({ can_edit_scoped: true }, everyone);
  const { screen } = await openInWorkspace(
    <main>
      <HealthWorkspacePage />
    </main>,
    '/health',
  );
  // Without exact, the name would also match Add measurement, since names are compared by part and
  // without regard to case.
  await screen.getByRole('button', { name: 'Measure', exact: true }).click();
  await screen.getByLabelText('Height (cm)').fill('160');
  await screen.getByLabelText('Weight (kg)').fill('50');
  await userEvent.keyboard('{Enter}');
  // Santos is on page 2, so the focus can get here only after the page has turned. The locator is
  // looked up when it is awaited, so it can be made before the row exists.
  const next = screen
    .getByRole('row', { name: 'Santos, Ben' })
    .getByRole('button', { name: 'Measure', exact: true });
  await expect.element(next).toHaveFocus();
});

test('a section that isn’t offered, such as that of another year, filters nothing', async () => {
  const { requests } = startHealthServer({}, everyone);
  const { screen } = await openInWorkspace(<HealthWorkspacePage />, '/health?term=2&section_id=99&sex=F');
  await expect.element(screen.getByLabelText('Section / subsection')).toHaveValue('');
  // The offered sections come with the first reply, and the filters can change after it. Polling
  // waits for the request that follows from them.
  await expect.poll(() => requests.at(-1)?.params).toMatchObject({ term: '2', sex: 'F' });
  await expect.poll(() => requests.at(-1)?.params).not.toMatchObject({ section_id: '99' });
});
