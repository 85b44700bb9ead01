/*
 * Drives the learner support page in a browser against a test server. One test follows a decision
 * from the search to a refused save; the other checks that the buttons of two full cards fit a
 * small screen. Both start from the same bare learner and recommendation and override what they
 * need.
 */
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { startTestServer } from '@/app/http/testServer';
import { openInWorkspace } from '@/app/shell/testWorkspace';
import { LearnerSupportMonitoringPage } from './LearnerSupportMonitoringPage';
import type { MonitoredLearner } from './records';

/**
 * With no evidence and no recommendations by default, whatever a card shows of either comes from
 * the test's own additions.
 */
const learner = (id: number, lastname: string): MonitoredLearner => ({
  id,
  lastname,
  firstname: 'Ana',
  middlename: null,
  suffix: null,
  lrn: null,
  section_name: 'Narra',
  profile_photo_ready: false,
  evidence: {},
  recommendations: [],
});
/**
 * The slash in the key matters: unescaped, it would add a segment to the path that the decision is
 * posted to.
 */
const recommendation = {
  key: 'missed/days',
  rule: 'Often away',
  confidence: 'low_confidence' as const,
  records: ['Oct 1'],
  limitations: 'None',
  action: 'Ask why',
  decision: { status: 'approved' as const, defer_until: '2026-10-20' },
};

test('who may decide does so with what the page shows; a refused decision keeps the form', async () => {
  const evidence = { health: { summary: 'Sep 30, 2026', records: 2 } };
  const learners = [
    { ...learner(7, 'Cruz'), evidence, recommendations: [recommendation] },
    learner(8, 'Reyes'),
  ];
  // The report loads normally and only the post is refused, so the failure reaches the open dialog
  // and not the page.
  const server = startTestServer(({ method }) =>
    method === 'post'
      ? { status: 409, data: { message: 'The evidence has changed.' } }
      : { data: { data: { learners, can_decide: true } } },
  );
  const { screen } = await openInWorkspace(<LearnerSupportMonitoringPage />, '/learner-support');
  await screen.getByLabelText('Search learners').fill('cruz');
  await expect.element(screen.getByText('Narra · LRN not recorded')).toBeVisible();
  // The search leaves Cruz and drops Reyes, who has no recommendation. Neighbouring counts run
  // together as text, and part of the text is enough to match: "1 rec" is the start of "1
  // recommendation".
  await expect
    .element(screen.getByLabelText('Learners', { exact: true }))
    .toHaveTextContent('1 learner1 rec');
  await expect.element(screen.getByText('Sep 30, 2026 2 records')).toBeVisible();
  await expect.element(screen.getByText('approved', { exact: true })).toBeVisible();
  await screen.getByRole('button', { name: 'Dismiss' }).click();
  await screen.getByLabelText('Reason and evidence verified').fill('Was ill.');
  await screen.getByRole('button', { name: 'Record decision' }).click();
  await expect.element(screen.getByText('The evidence has changed.')).toBeVisible();
  // The refusal must not hide what was sent, so the request is looked up among those that the
  // server received.
  const sent = server.requests.find(({ method }) => method === 'post');
  expect(sent?.url).toBe('/tavrel/learner-support-monitoring/7/recommendations/missed%2Fdays');
  // The snapshot has to be the recommendation as the page got it, with its earlier approved
  // decision, beside the new dismissed one.
  expect(JSON.parse(sent?.data ?? '')).toMatchObject({ decision: 'dismissed', snapshot: recommendation });
});

test('what can be decided about two learners is in sight on a small laptop', async () => {
  // What the frame of the shell leaves of 1366 by 650.
  await page.viewport(1058, 590);
  // A sentence this long, repeated in the evidence, limitations, action and records, makes the
  // cards tall enough for the check to mean something.
  const summary = 'The last released grade is below 75 in 3 of 8 subjects';
  const evidence = { assessment: { summary, records: 8 }, health: { summary, records: 2 } };
  const long = { ...recommendation, limitations: summary, action: summary, records: [summary, summary] };
  const learners = [7, 8].map((id) => ({ ...learner(id, 'Cruz'), evidence, recommendations: [long] }));
  startTestServer(() => ({
    data: {
      data: { notice: 'Patterns', confidence_legend: { low_confidence: 'Few' }, learners, can_decide: true },
    },
  }));
  const { screen } = await openInWorkspace(<LearnerSupportMonitoringPage />, '/learner-support');
  // The last Dismiss button belongs to the second learner, and a ratio of 1 asks for all of it to
  // be in the viewport.
  await expect.element(screen.getByRole('button', { name: 'Dismiss' }).last()).toBeInViewport({ ratio: 1 });
});
