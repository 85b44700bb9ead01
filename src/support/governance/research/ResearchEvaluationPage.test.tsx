/*
 * Drives the research page against a test server, from the 'Add measurement' button to the closed
 * dialog. One test empties a required number, the other cuts the connection before saving. Both
 * fill in workflow, completion seconds and manual steps, as these start empty, and leave most
 * other fields at their defaults.
 */
import { expect, test } from 'vitest';
import { startTestServer } from '@/app/http/testServer';
import { openInWorkspace } from '@/app/shell/testWorkspace';
import { ResearchEvaluationPage } from './ResearchEvaluationPage';

test('a number that was emptied is asked for, not sent as 0', async () => {
  // One reply serves both the report and the save. Its can_edit is what brings up the 'Add
  // measurement' button.
  const server = startTestServer(() => ({ data: { data: { can_edit: true } } }));
  const { screen } = await openInWorkspace(<ResearchEvaluationPage />, '/research-evaluation');
  await screen.getByRole('button', { name: 'Add measurement' }).click();
  await screen.getByRole('textbox', { name: 'Workflow' }).fill('Daily attendance');
  await screen.getByLabelText('Completion seconds').fill('95');
  await screen.getByLabelText('Manual steps').fill('3');
  // This rating starts at 3, so it has to be emptied to become a missing value.
  await screen.getByLabelText('Usability 1–5').fill('');
  const save = screen.getByRole('button', { name: 'Save measurement' });
  await save.click();
  await expect.element(screen.getByLabelText('Usability 1–5')).toHaveFocus();
  // A function, so that the requests are filtered afresh at each call: none at first, then the one
  // that was sent.
  const sent = () => server.requests.filter(({ method }) => method === 'post');
  expect(sent()).toEqual([]);

  await screen.getByLabelText('Usability 1–5').fill('4');
  await save.click();
  await expect.element(screen.getByRole('dialog')).not.toBeInTheDocument();
  // An array must match in length here, so this also proves that there was a single post. The
  // objects may hold more fields than those listed.
  expect(sent().map(({ data }) => JSON.parse(data ?? ''))).toMatchObject([
    { task_completion_seconds: 95, manual_steps: 3, usability_rating: 4, traceability_success: false },
  ]);
});

test('what was typed outlives a lost connection, though the page behind it can’t be read anew', async () => {
  // The server looks at this at each request, so the connection can drop and return in the middle
  // of the test.
  let connected = true;
  startTestServer(() => (connected ? { data: { data: { can_edit: true } } } : 'unreachable'));
  const { screen } = await openInWorkspace(<ResearchEvaluationPage />, '/research-evaluation');
  await screen.getByRole('button', { name: 'Add measurement' }).click();
  await screen.getByRole('textbox', { name: 'Workflow' }).fill('Daily attendance');
  await screen.getByLabelText('Completion seconds').fill('95');
  await screen.getByLabelText('Manual steps').fill('3');
  // Cut only now, as the page had to load first. Both the save and the reload that follows it
  // fail.
  connected = false;
  const save = screen.getByRole('button', { name: 'Save measurement' });
  await save.click();
  await expect.element(screen.getByText('Try again', { exact: true })).toBeVisible();
  await expect.element(screen.getByRole('textbox', { name: 'Workflow' })).toHaveValue('Daily attendance');

  connected = true;
  // Saved again without typing anything anew, so the draft must have survived the failure.
  await save.click();
  await expect.element(screen.getByRole('dialog')).not.toBeInTheDocument();
  await expect.element(screen.getByText('Try again', { exact: true })).not.toBeInTheDocument();
});
