/*
 * Runs the button as if inside the native shell and checks the text shown for each way that the
 * plugin can fail.
 */
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { apiClient } from '@/app/http/apiClient';
import { GoogleSignInButton } from './GoogleSignInButton';

// Only the shell flag is replaced. Vitest lifts this call above the imports, so the button already
// sees the changed value.
vi.mock('@/app/config/config', async (original) => ({ ...(await original<object>()), isNativeShell: true }));

vi.spyOn(apiClient, 'get').mockResolvedValue({
  status: 200,
  data: { data: { enabled: true, client_id: 'client-1' } },
});

// The last two rows reject with a bare text and with null, neither of which has a message to read.
test.each([
  ['no plugin', undefined, 'Native Google sign-in is unavailable. Please update the Android app.'],
  ['no credential', async () => ({}), 'Google did not return a sign-in credential.'],
  ['a failure as text', () => Promise.reject('Cancelled by the user'), 'Cancelled by the user'],
  ['a failure without a word', () => Promise.reject(null), 'Google sign-in could not be completed.'],
])('%s', async (_, signIn, text) => {
  window.nimbraShell = { exec: vi.fn(), plugins: signIn ? { googleSso: { signIn } } : {} };
  await render(<GoogleSignInButton onCredential={vi.fn()} />);
  await page.getByRole('button', { name: 'Continue with Google' }).click();
  await expect.element(page.getByText(text)).toBeVisible();
});
