/*
 * Runs the center against a test server to check three things: a reader without permission causes
 * no request, a correction for a learner out of reach is refused with a message, and a failed
 * refresh takes the old figures off the page.
 */
import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { startTestServer } from '@/app/http/testServer';
import { openInWorkspace } from '@/app/shell/testWorkspace';
import type { DataQualityReport } from '../dataQuality';
import { DataQualityCenter } from './DataQualityCenter';

/**
 * The category of the issue repeats the key of the check, which ties the two together; its path
 * names student 7.
 */
const report: DataQualityReport = {
  summary: { score: 50, issues: 1 },
  checks: [
    {
      key: 'health_term_1',
      label: 'Term 1 health',
      score: 50,
      expected: 2,
      present: 1,
      missing: 1,
      status: 'incomplete',
    },
  ],
  issues: [
    {
      id: 'health-1-7',
      category: 'health_term_1',
      status: 'incomplete',
      title: 'Missing measurement',
      entity: 'Cruz, Ana',
      explanation: 'None is on record.',
      path: '/health?student=7&term=1',
    },
  ],
};

test('whoever may not see the report asks for none', async () => {
  const server = startTestServer();
  const { screen } = await openInWorkspace(<DataQualityCenter />, '/data-quality');
  await expect.element(screen.getByText('Data Quality Center is restricted')).toBeVisible();
  // No request at all shows that the guard stands before the loading and not just before the
  // drawing.
  expect(server.requests).toEqual([]);
});

test('a learner whom the reader can’t measure is not measured; a failed refresh shows no old figures', async () => {
  // Requests other than the report get no students, so student 7 cannot be found for measuring.
  const server = startTestServer(({ url }) => ({
    data: { data: url === '/tavrel/data-quality' ? report : { students: [], terms: [] } },
  }));
  // The category in the address opens the dialog of that check without a click.
  const { screen } = await openInWorkspace(<DataQualityCenter />, '/data-quality?category=health_term_1', {
    access: { canViewStatistics: true },
  });
  const dialog = screen.getByRole('dialog', { name: 'Term 1 health' });
  await dialog.getByRole('button', { name: 'Add Term 1 health measurement' }).click();
  await expect.element(dialog.getByText('This learner is outside your editable health scope.')).toBeVisible();
  await userEvent.keyboard('{Escape}');

  // Changed after the first load, so that a report has already been drawn when the refresh fails.
  server.answer = () => ({ status: 500 });
  await screen.getByRole('button', { name: 'Refresh checks' }).click();
  await expect
    .element(screen.getByText('The authorized data-quality report could not be generated.'))
    .toBeVisible();
  await expect.element(screen.getByText('Evidence completeness')).not.toBeInTheDocument();
});
