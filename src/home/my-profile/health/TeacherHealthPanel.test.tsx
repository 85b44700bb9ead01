/*
 * Checks the teacher's form against a server that first fails and then accepts.
 */
import { expect, test, vi } from 'vitest';
import { startTestServer } from '@/app/http/testServer';
import { openInWorkspace } from '@/app/shell/testWorkspace';
import { TeacherHealthPanel } from './TeacherHealthPanel';

test('what was typed stays after a refusal, and is saved at the next press', async () => {
  // Read at each request, so turning it off later changes the answer to the second press without a
  // new server.
  let isDown = true;
  const sent: unknown[] = [];
  startTestServer(({ data }) => {
    sent.push(JSON.parse(data ?? ''));
    return isDown ? { status: 500, data: {} } : { data: { data: {} } };
  });
  const onSaved = vi.fn();
  const { screen } = await openInWorkspace(
    <TeacherHealthPanel
      health={{ latest: null, history: [] }}
      loading={false}
      error=""
      onSaved={onSaved}
      onRetry={vi.fn()}
    />,
    '/settings/profile',
  );
  await screen.getByLabelText('Height (cm)').fill('170');
  await screen.getByLabelText('Weight (kg)').fill('70');
  // 70 / (1.7 × 1.7) is 24.22, shown before anything is saved.
  await expect.element(screen.getByLabelText('Adult BMI 24.22, Normal')).toBeVisible();
  const save = screen.getByRole('button', { name: 'Save measurement' });
  await save.click();
  await expect.element(screen.getByText('Your measurement could not be saved.')).toBeVisible();
  isDown = false;
  await save.click();
  await expect.element(screen.getByText(/^Health measurement saved\./)).toBeVisible();
  // The refused attempt must not count: save stops at the failed request, before it gets to
  // onSaved.
  expect(onSaved).toHaveBeenCalledOnce();
  // The second body equals the first, so the failure changed nothing in the draft, the date
  // included.
  expect(sent[1]).toEqual(sent[0]);
  expect(sent[1]).toMatchObject({ height_cm: '170', weight_kg: '70' });
});
