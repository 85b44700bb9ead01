/*
 * Checks the readiness page against a report that mixes a ready flag, an unready one and a status
 * without a label.
 */
import { expect, test } from 'vitest';
import { startTestServer } from '@/app/http/testServer';
import { openInWorkspace } from '@/app/shell/testWorkspace';
import { AiReadinessPage } from './AiReadinessPage';

test('a school that is ready for research still has no predictive AI, and an unknown status shows its code', async () => {
  // "withdrawn" is outside ImplementationStatus, so the card has to fall back on the code itself.
  const report = {
    assessed_at: '2026-10-06T09:05:00+08:00',
    research_data_collection_ready: true,
    predictive_ml_ready: false,
    checks: [{ key: 'consent', status: 'withdrawn', label: 'Consent', evidence: 'One family has left.' }],
  };
  startTestServer(() => ({ data: { data: report } }));
  const { screen } = await openInWorkspace(<AiReadinessPage />, '/ai-readiness');
  await expect.element(screen.getByText('Predictive AI is not enabled')).toBeVisible();
  await expect
    .element(screen.getByText(/Research data collection ready: yes · Predictive ML ready: no/))
    .toBeVisible();
  // Looking inside the list item ties the text to the check's own card.
  await expect.element(screen.getByRole('listitem').getByText('withdrawn')).toBeVisible();
});
