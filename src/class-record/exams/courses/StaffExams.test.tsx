/*
 * Runs the staff page against a test server and follows a roster from its button to the request
 * and the message after it. The two tests cover the two kinds of owner: a course keeps its dialog
 * open with fresh counts, an examination closes it. The server's answers depend on what was posted
 * before, and the list of posted bodies is also what the tests check at the end.
 */
import { expect, test } from 'vitest';
import { startTestServer } from '@/app/http/testServer';
import { openInWorkspace } from '@/app/shell/testWorkspace';
import { StaffExams } from './StaffExams';

/**
 * Only Abad's enrollment varies and Cruz is never enrolled, so the roster confirms either 0 or 1
 * of 2 learners.
 */
const roster = (owner: object, quillet_enrolled: boolean) => ({
  ...owner,
  sections: [{ id: 7, section_name: 'Rosal' }],
  learners: [
    { id: 1, lastname: 'Abad', firstname: 'Athena', lrn: '108221200001', section_id: 7, quillet_enrolled },
    {
      id: 2,
      lastname: 'Cruz',
      firstname: 'Ben',
      lrn: '108221200045',
      section_id: 7,
      quillet_enrolled: false,
    },
  ],
  missing_accounts: [],
  already_enrolled: quillet_enrolled ? 1 : 0,
  eligible: 2,
});

/** Two rosters: one of a course, one of an examination. */
async function openStaffExams() {
  // Serves as the server's memory too: once it holds a request, the next roster shows Abad as
  // enrolled.
  const sent: object[] = [];
  startTestServer(({ url, method, data }) => {
    if (method === 'post') {
      // Puts the path beside the fields of the body, so one comparison checks both the owner and
      // the choice.
      sent.push({ url, ...JSON.parse(data ?? '') });
      return { data: { message: 'One learner is enrolled.', data: { failed: 0 } } };
    }
    if (url.endsWith('/roster-options')) {
      // The path tells the owner. Only the answer for a course has a `course_id`, which is what
      // makes the dialog show counts.
      const owner = url.includes('courses') ? { course_id: 4 } : { exam_id: 9 };
      return { data: { data: roster(owner, sent.length > 0) } };
    }
    // Matching the end of the path keeps this apart from the roster paths, which contain
    // `/courses/4` further up.
    if (url.endsWith('/courses'))
      return { data: { data: [{ id: 4, fullname: 'Science 7', can_enroll: true }] } };
    if (url.endsWith('/report')) {
      // The empty summary is allowed, as the panel shows 0 for each missing count. `can_manage` is
      // needed for the button that opens the roster.
      const entry = {
        exam_id: 9,
        title: 'Term exam',
        can_manage: true,
        summary: {},
        sections: [],
        learners: [],
      };
      return { data: { data: [entry] } };
    }
    // The subjects arrive one level deeper than the other lists.
    if (url.endsWith('/subjects')) return { data: { data: { data: [] } } };
    return { data: { data: [] } };
  });
  return { sent, ...(await openInWorkspace(<StaffExams />, '/exams')) };
}

test('after a course roster was sent, its dialog goes on with the same choices', async () => {
  const { screen, sent } = await openStaffExams();
  await screen.getByText('Courses · 1').click();
  await screen.getByRole('button', { name: 'Enroll learners' }).click();
  const enroll = screen.getByRole('button', { name: 'Verify and enroll selected' });
  // Nothing is chosen yet, so there is nothing to send.
  await expect.element(enroll).toBeDisabled();
  await screen.getByLabelText('Find an individual learner').fill('athena');
  await expect.element(screen.getByText('Cruz, Ben')).not.toBeInTheDocument();
  await screen.getByLabelText('Select Abad, Athena').click();
  await enroll.click();

  await expect.element(screen.getByText('Quillet enrollment verified')).toBeVisible();
  await screen.getByRole('button', { name: 'OK' }).click();
  // Comes from the second roster request: the first one, before anything was sent, confirmed 0 of
  // 2.
  await expect.element(screen.getByText('Quillet confirms 1 of 2 eligible learners')).toBeVisible();
  // The new roster replaced the learners but must not clear the choice.
  await expect.element(screen.getByLabelText('Select Abad, Athena')).toBeChecked();
  // Exactly one request, with the id as a number and not as the string that the table uses.
  expect(sent).toEqual([{ url: '/tavrel/quillet/courses/4/sync-roster', section_ids: [], student_ids: [1] }]);
});

test('the roster of an examination closes once it was sent', async () => {
  const { screen, sent } = await openStaffExams();
  await screen.getByRole('button', { name: 'Select LMS learners' }).click();
  // Chooses the section with id 7 and no single learner, so `student_ids` is sent as an empty
  // list.
  await screen.getByLabelText('Rosal').click();
  await screen.getByRole('button', { name: 'Verify and enroll selected' }).click();
  await screen.getByRole('button', { name: 'OK' }).click();
  await expect.element(screen.getByText('Enroll sections and learners')).not.toBeInTheDocument();
  expect(sent).toEqual([{ url: '/tavrel/exams/9/sync-roster', section_ids: [7], student_ids: [] }]);
});
