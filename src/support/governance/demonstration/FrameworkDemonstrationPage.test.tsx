/*
 * Walks through the demonstration page in a workspace and checks that a stage's input is the
 * output of the stage before it, and that the step buttons stop at both ends.
 */
import { expect, test } from 'vitest';
import { openInWorkspace } from '@/app/shell/testWorkspace';
import { FrameworkDemonstrationPage } from './FrameworkDemonstrationPage';

test('each stage takes up what the one before it gives out', async () => {
  const { screen } = await openInWorkspace(<FrameworkDemonstrationPage />, '/framework-demonstration');
  const button = (name: string | RegExp) => screen.getByRole('button', { name });
  await expect.element(screen.getByText('Authorized classroom evidence')).toBeVisible();
  await expect.element(button('Previous')).toBeDisabled();

  // The button's text also holds the stage number, hence the pattern. The input expected below is
  // the output of stage 4.
  await button(/Aggregation/).click();
  await expect.element(screen.getByText('Stage 5 of 8')).toBeVisible();
  await expect.element(screen.getByText('Synchronized or conflict state')).toBeVisible();

  await button(/Human decision/).click();
  // Human decision is stage 7, so one step leads to the last.
  await button('Next stage').click();
  await expect.element(screen.getByText('Recorded reason and decision')).toBeVisible();
  await expect.element(button('Next stage')).toBeDisabled();
});
