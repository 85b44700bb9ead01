/*
 * Opens the log by a link that names a finding, saves the form, and checks that the dialog stays
 * closed after the report has been read again.
 */
import { expect, test } from 'vitest';
import { startTestServer } from '@/app/http/testServer';
import { openInWorkspace } from '@/app/shell/testWorkspace';
import { InterventionLogPage } from './InterventionLogPage';

test('a finding’s link opens the form once, and not again after the save', async () => {
  const findings = [{ id: 'family-2', title: 'Family can’t be reached', explanation: 'No number.' }];
  // Every request gets this same reply, so the finding is still reported after the save and could
  // open the form a second time. It holds no interventions, which is why the empty state is
  // expected below.
  const server = startTestServer(() => ({ data: { data: { findings, can_record: true } } }));
  const { screen, router } = await openInWorkspace(
    <InterventionLogPage />,
    '/interventions?indicator=family-2',
  );
  await screen.getByLabelText('Action taken').fill('Called the grandmother.');
  await screen.getByLabelText('Target date').fill('2026-10-20');
  await screen.getByRole('button', { name: 'Save intervention' }).click();
  await expect.element(screen.getByRole('dialog')).not.toBeInTheDocument();
  // The first get loads the page and the second follows the save. Without waiting for it, the last
  // check for a dialog could pass before the new report is there.
  await expect.poll(() => server.requests.filter(({ method }) => method === 'get').length).toBe(2);
  await expect.element(screen.getByText('No interventions recorded')).toBeVisible();
  await expect.element(screen.getByRole('dialog')).not.toBeInTheDocument();
  // The indicator has been taken out of the address, so the link has nothing left to open.
  expect(router.state.location.search).toBe('');
  const sent = server.requests.find(({ method }) => method === 'post');
  // Nobody was chosen, which is sent as null, and the evidence is the finding's explanation,
  // though the test never typed it.
  expect(JSON.parse(sent?.data ?? '')).toMatchObject({
    finding_id: 'family-2',
    assigned_to: null,
    evidence_used: ['No number.'],
  });
});
