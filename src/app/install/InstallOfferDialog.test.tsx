/*
 * Follows the install offer through one long run: it comes by itself, is put off, stays away in a
 * second mount, is forced open, and is at last accepted. Both mounts share `localStorage`, which
 * carries the choice, so the steps depend on their order.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { pass } from '@/app/ui/testTime';
import { InstallOfferDialog } from './InstallOfferDialog';
import { installSnoozeMs } from './installChoice';
import { listenForInstallPrompt } from './installPrompt';

const offer = page.getByRole('dialog', { name: 'Give your school workspace its own app' });
const button = (name: string) => page.getByRole('button', { name }).last();
const choice = () => localStorage.getItem('nimbra.install.choice.v1');

beforeEach(() => {
  // Only these two are faked: `Date` stays real for the comparison with the stored time below.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  localStorage.clear();
});
afterEach(() => {
  vi.useRealTimers();
  localStorage.clear();
});

test('the offer comes late, stays away once put off, and opens again for whoever asks for it', async () => {
  listenForInstallPrompt();
  const first = await render(<InstallOfferDialog />);
  // Six seconds fall short of the 6.5 that InstallOfferDialog waits; five more pass it.
  await pass(6);
  await expect.element(offer).not.toBeInTheDocument();
  await pass(5);
  await expect.element(button('How to install web app')).toBeVisible();
  await button('Remind me later').click();
  await expect.element(offer).not.toBeInTheDocument();
  // Putting off stores the time until which the offer rests; a minute is allowed for the run
  // itself.
  expect(Number(choice()) - Date.now()).toBeGreaterThan(installSnoozeMs - 60_000);
  await first.unmount();

  const onClose = vi.fn();
  const { rerender } = await render(<InstallOfferDialog onClose={onClose} />);
  await pass(12);
  await expect.element(offer).not.toBeInTheDocument();

  const answers = ['dismissed', 'accepted'];
  const prompt = vi.fn();
  const offerOfBrowser = () =>
    window.dispatchEvent(
      Object.assign(new Event('beforeinstallprompt', { cancelable: true }), {
        prompt,
        userChoice: Promise.resolve({ outcome: answers.shift() }),
      }),
    );
  offerOfBrowser();
  await rerender(<InstallOfferDialog forceOpen onClose={onClose} />);
  await button('Install web app').click();
  // The first answer is 'dismissed': the prompt is used up, so the label changes, and the dialog
  // stays.
  await expect.element(button('How to install web app')).toBeVisible();
  expect(onClose).not.toHaveBeenCalled();

  offerOfBrowser();
  await button('Install web app').click();
  await vi.waitFor(() => expect(onClose).toHaveBeenCalledOnce());
  expect(prompt).toHaveBeenCalledTimes(2);
  expect(choice()).toBe('installed');
});
