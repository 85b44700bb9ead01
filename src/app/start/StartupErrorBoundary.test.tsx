/*
 * Lets a component fail inside the boundary and checks which advice is shown. The two tests differ
 * only in whether an entry waits in the outbox of this browser.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { buildWrite } from '@/app/saving/offlineOperation';
import { changeOutbox } from '@/app/saving/outbox';
import { emptyOutbox } from '@/app/saving/testOutbox';
import { StartupErrorBoundary } from './StartupErrorBoundary';

function Broken(): never {
  throw new Error('No such thing');
}

beforeEach(async () => {
  vi.spyOn(console, 'error').mockImplementation(() => undefined);
  // Actor 5 also owns the entry written below; one left over from an earlier test would change the
  // advice in the second.
  await emptyOutbox(5);
});

const fail = () =>
  render(
    <StartupErrorBoundary>
      <Broken />
    </StartupErrorBoundary>,
  );

test('nobody is sent to clear the browser’s data while entries wait in it', async () => {
  const write = buildWrite({ actorId: 5, endpoint: '/tavrel/attendance/daily', description: 'Marks' });
  await changeOutbox({ put: [write] });
  await fail();
  await expect.element(page.getByText('No such thing')).toBeVisible();
  // The warning stands there from the first rendering, so checking at once would prove nothing.
  // Half a second gives `advise` time to look into the outbox and, if it were wrong, to change the
  // text.
  await new Promise((resolve) => setTimeout(resolve, 500));
  await expect.element(page.getByRole('alert')).toHaveTextContent('Do not clear this site’s data');
});

test('a browser that holds nothing of its own may be cleared', async () => {
  await fail();
  await expect.element(page.getByRole('alert')).toHaveTextContent('clear this site’s cached data');
});
