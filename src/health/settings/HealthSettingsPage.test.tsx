/*
 * Runs the settings page against a test server to check two saves in a row. The second has to
 * build on the reply to the first, not on what was loaded at the start.
 */
import { expect, test } from 'vitest';
import { formerValues, formerValuesHeader } from '@/app/http/formerValues';
import { startTestServer } from '@/app/http/testServer';
import { openInWorkspace } from '@/app/shell/testWorkspace';
import { HealthSettingsPage } from './HealthSettingsPage';

const stored = {
  show_blood_pressure: false,
  show_vision: false,
  show_general_remarks: true,
  height_input_unit: 'cm',
  height_remark_options: '',
  weight_remark_options: '',
};

test('a setting that is changed and changed back is written both times, beside what a colleague has changed', async () => {
  const theirs = { weight_remark_options: 'Normal' };
  // A save is answered with what was sent plus the colleague's remark; a load gets the stored
  // settings.
  const server = startTestServer(({ method, data }) => ({
    data: { data: method === 'put' ? { ...JSON.parse(data ?? ''), ...theirs } : { settings: stored } },
  }));
  const { screen } = await openInWorkspace(<HealthSettingsPage />, '/health/settings');
  const box = screen.getByLabelText(/Blood pressure/);
  const save = screen.getByRole('button', { name: 'Save health settings' });
  await box.click();
  await save.click();
  // Waits for the first reply, so that the second click starts from it. Two of the three fields
  // are then shown: blood pressure and general remarks.
  await expect.element(screen.getByText('Health settings saved.')).toBeVisible();
  await expect
    .element(screen.getByRole('list', { name: 'Stored settings' }))
    .toHaveTextContent('2 Clinical fields');
  await box.click();
  await save.click();
  // One load and two saves.
  await expect.poll(() => server.requests.length).toBe(3);
  // By this the server knows that the second one is a change too.
  const shown = formerValues({ ...stored, ...theirs, show_blood_pressure: true });
  expect(server.header(formerValuesHeader).at(-1)).toBe(shown[formerValuesHeader]);
  // Blood pressure is false again, as stored, and still sent, together with the "Normal" that came
  // with the first reply.
  expect(JSON.parse(server.requests.at(-1)?.data ?? '')).toEqual({ ...stored, ...theirs });
});
