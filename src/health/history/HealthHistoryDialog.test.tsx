/*
 * Runs the health history dialog in a browser against a test server and follows what it shows
 * after a review, a conflict and a change of learner. Each test gives startTestServer a handler
 * that is asked at request time, so changing a captured variable changes what the next load
 * returns. The helpers build the measurements and the envelope around them. The steps within a
 * test depend on their order, since each waits for the screen to settle before the next one acts.
 */
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { startTestServer } from '@/app/http/testServer';
import type { HealthMeasurement } from '../records';
import { HealthHistoryDialog } from './HealthHistoryDialog';

/**
 * The id doubles as the month, so it must be a single digit from 1 to 9: id 6 gives 2026-06-15.
 * Higher ids are therefore also later measurements.
 */
const measured = (id: number, bmi: number, review_status: string): Partial<HealthMeasurement> => ({
  id,
  bmi,
  bmi_category: 'Normal',
  measurement_date: `2026-0${id}-15`,
  term: 1,
  height_cm: 160,
  weight_kg: 50,
  revises: null,
  self_edits_remaining: 3,
  review_status: review_status as HealthMeasurement['review_status'],
});

/**
 * The outer data is the body of the test server's reply, the inner one belongs to the JSON itself.
 */
const bundle = (history: object[], permissions: object) => ({
  data: { data: { history, permissions, services: [], medicines: [] } },
});

const ana = { id: 31, name: 'Reyes, Ana', section_id: 4 };
const scope = { school_id: 1, school_year_id: 3 };

test('what waits or was declined is no result, and counts once it is approved', async () => {
  await page.viewport(1366, 650);
  // The approved result is the oldest of the three, so a region for BMI 19 shows that the newer 30
  // and 20 were passed over.
  const history = [measured(6, 19, 'approved'), measured(7, 30, 'rejected'), measured(8, 20, 'pending')];
  const { requests } = startTestServer(({ method, url }) => {
    if (method !== 'post') return bundle(history, { can_review_measurements: true });
    if (url.endsWith('/reset-edits')) return { status: 500 };
    // Later GETs read this same array, so the load after the approval finds measurement 8 approved
    // and its BMI 20 becomes the result.
    history.splice(2, 1, measured(8, 20, 'approved'));
    return undefined;
  });
  const onDeleted = vi.fn();
  const screen = await render(
    <HealthHistoryDialog
      student={ana}
      scope={scope}
      onClose={() => {}}
      onEdit={() => {}}
      onDeleted={onDeleted}
    />,
  );
  await expect.element(screen.getByRole('region', { name: 'BMI 19, Normal' })).toBeVisible();
  await expect.element(screen.getByText('Submission declined')).toBeVisible();
  await expect.element(screen.getByRole('button', { name: 'Approve' })).toBeInViewport();

  await screen.getByRole('button', { name: 'Reset edits' }).first().click();
  await screen.getByRole('button', { name: 'Continue' }).click();
  await expect.element(screen.getByText('The learner edit allowance could not be reset.')).toBeVisible();
  // The failed reset changed nothing, so the caller must not be told of a change.
  expect(onDeleted).not.toHaveBeenCalled();

  await screen.getByRole('button', { name: 'Approve' }).click();
  await screen.getByRole('button', { name: 'Approve submission' }).click();
  await expect.element(screen.getByRole('region', { name: 'BMI 20, Normal' })).toBeVisible();
  expect(onDeleted).toHaveBeenCalledOnce();
  const review = requests.find(({ url }) => url === '/health/records/8/review');
  // The note was left blank, which has to arrive as null and not as an empty string. Without a
  // matching request JSON.parse gets '' and throws, so the test fails here too.
  expect(JSON.parse(review?.data ?? '')).toEqual({ ...scope, decision: 'approve', review_notes: null });
});

test('a measurement that was sent anew is looked at again before it is approved', async () => {
  const text = 'This was changed meanwhile. Look at it again before you decide.';
  // Read anew on each GET: the first load shows 43 kg, the one after the refusal 70 kg.
  let weight_kg = 43;
  startTestServer(({ method }) =>
    method === 'post'
      ? { status: 409, data: { message: text } }
      : bundle([{ ...measured(8, 20, 'pending'), weight_kg }], { can_review_measurements: true }),
  );
  const screen = await render(
    <HealthHistoryDialog
      student={ana}
      scope={scope}
      onClose={() => {}}
      onEdit={() => {}}
      onDeleted={() => {}}
    />,
  );
  await expect.element(screen.getByText('43 kg')).toBeVisible();
  weight_kg = 70;
  await screen.getByRole('button', { name: 'Approve' }).click();
  await screen.getByRole('button', { name: 'Approve submission' }).click();
  await expect.element(screen.getByText(text)).toBeVisible();
  await expect.element(screen.getByText('70 kg')).toBeVisible();
  // The confirmation has to be gone, so that approving the new 70 kg takes a fresh press on
  // Approve.
  await expect.element(screen.getByRole('button', { name: 'Approve submission' })).not.toBeInTheDocument();
});

test('a late reply never shows one learner’s history under the name of another', async () => {
  // Replaced once Ana's request reaches the handler; calling it then lets her reply go out.
  let answerAna = () => {};
  startTestServer(async ({ url }) => {
    if (url.endsWith('/32')) return bundle([measured(6, 22, 'approved')], {});
    await new Promise<void>((resolve) => {
      answerAna = resolve;
    });
    // Both learners' records have id 6, so the BMI is what tells them apart: 17 is Ana's, 22 is
    // Ben's.
    return bundle([measured(6, 17, 'approved')], {});
  });
  const of = (student: typeof ana) => (
    <HealthHistoryDialog
      student={student}
      scope={scope}
      onClose={() => {}}
      onEdit={() => {}}
      onDeleted={() => {}}
    />
  );
  const screen = await render(of(ana));
  await expect.element(screen.getByText('Loading health history')).toBeVisible();
  await screen.rerender(of({ ...ana, id: 32, name: 'Santos, Ben' }));
  // Ana's reply is let go after the dialog has been handed to Ben, which makes it the late one.
  answerAna();
  await expect.element(screen.getByRole('region', { name: 'BMI 22, Normal' })).toBeVisible();
  expect(screen.getByText('17').elements()).toHaveLength(0);
});
