/*
 * Renders the learner's overview and the community charts in a test workspace, with a test server
 * answering the requests. The first test clicks its way through the dialog, back to a list and out
 * again. The second follows the requests that the chart tabs make, including a retry after a
 * failure.
 */
import { expect, test } from 'vitest';
import { startTestServer } from '@/app/http/testServer';
import { openInWorkspace } from '@/app/shell/testWorkspace';
import { MySchoolCommunity } from '../MySchoolCommunity';
import { MySubjectsAndTeachers } from '../MySubjectsAndTeachers';
import type { StudentOverview } from '../records';

/**
 * Covers the cases that are shown differently: a rate of 0 and a null rate, a subject in two
 * terms, and an adviser without subjects.
 */
const data: StudentOverview = {
  subjects: [
    {
      id: 1,
      name: 'Robotics',
      specialized: true,
      curriculum: 'matatag',
      periods: [1, 3],
      progress: { rate: 0, recorded: 0, total: 4 },
      teacher_ids: [11],
    },
    {
      id: 2,
      name: 'Science',
      category: 'core_subject',
      periods: [2],
      progress: { rate: null, recorded: 0, total: 0 },
      teacher_ids: [12],
    },
  ],
  teachers: [
    { id: 11, name: 'Ana Abad', subject_ids: [1], profile_photo_ready: false },
    { id: 12, name: 'Ben Cruz', subject_ids: [2], profile_photo_ready: false },
    {
      id: 13,
      name: 'Cora Diaz',
      is_adviser: true,
      section: '8-A',
      subject_ids: [],
      profile_photo_ready: false,
    },
  ],
};

test('subjects and teachers lead to each other, and back to their lists', async () => {
  startTestServer();
  const overview = <MySubjectsAndTeachers data={data} periodMode="terms" currentPeriod={2} />;
  const { screen } = await openInWorkspace(overview, '/');
  const dialog = screen.getByRole('dialog');

  // Robotics runs in terms 1 and 3, and with term 2 current, term 1 is over.
  await expect.element(screen.getByText('Completed · Show subjects')).toBeVisible();
  await screen.getByRole('button', { name: '2 My subjects' }).click();
  // Science has a null rate; the 0 of Robotics would read "0%".
  await expect.element(dialog.getByText('No tasks yet')).toBeVisible();
  // Robotics is listed under terms 1 and 3. The section of term 1 is folded, so the last button is
  // the one in reach.
  await dialog
    .getByRole('button', { name: /^Robotics/ })
    .last()
    .click();
  await expect.element(dialog.getByText('0 / 4')).toBeVisible();
  await expect.element(dialog.getByText('1, 3')).toBeVisible();
  await dialog.getByRole('button', { name: /Ana Abad/ }).click();
  await expect.element(dialog.getByText('My subject teacher')).toBeVisible();
  // The teacher was reached from a subject, yet the way back leads to the list of teachers.
  await dialog.getByRole('button', { name: 'Back to my teachers' }).click();
  await dialog.getByRole('button', { name: /Cora Diaz/ }).click();
  await expect.element(dialog.getByText('My class adviser · 8-A')).toBeVisible();
  await expect.element(dialog.getByText('This teacher is linked as your class adviser.')).toBeVisible();
  await dialog.getByRole('button', { name: 'Close dialog' }).click();
  // Closing returns the focus to the button that opened the dialog.
  await expect.element(screen.getByRole('button', { name: '2 My subjects' })).toHaveFocus();
});

test('each tab asks for its own chart, and a failed one can be tried again', async () => {
  // The server's answer looks at this for each request, so changing it later lets the retry
  // succeed.
  let failing = true;
  // The good answer holds neither staffing nor pta_chart, so both tabs end in the empty panel.
  const server = startTestServer(() =>
    failing ? { status: 500, data: { message: 'The school office is closed.' } } : { data: { data: {} } },
  );
  const { screen } = await openInWorkspace(
    <MySchoolCommunity schoolId={1} schoolYearId={3} canViewFamilyLinks={false} />,
    '/',
  );
  await expect.element(screen.getByText('The school office is closed.')).toBeVisible();
  failing = false;
  await screen.getByRole('button', { name: 'Try again' }).click();
  await expect.element(screen.getByText('No organization chart published yet')).toBeVisible();
  await screen.getByRole('tab', { name: 'PTA' }).click();
  await expect.element(screen.getByText('No organization chart published yet')).toBeVisible();
  // The school's address stands twice, for the failed request and the retry. The PTA is asked for
  // last, once its tab is open.
  expect(server.urls()).toEqual([
    '/tavrel/school-organization',
    '/tavrel/school-organization',
    '/community/pta',
  ]);
  // With canViewFamilyLinks off, exactly these tabs are offered, in this order.
  expect(
    screen
      .getByRole('tab')
      .elements()
      .map((tab) => tab.textContent),
  ).toEqual(['School', 'PTA', 'SSLG']);
});
