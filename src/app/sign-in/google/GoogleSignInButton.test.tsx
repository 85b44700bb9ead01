import { beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { buildConfig } from '@/app/config/config';
import { apiClient } from '@/app/http/apiClient';
import { GoogleSignInButton } from './GoogleSignInButton';

const configured = { status: 200, data: { data: { enabled: true, client_id: 'client-1' } } };

beforeEach(() => {
  // An identity object left by an earlier test would make the loader return at once, without a
  // script.
  window.google = undefined;
  vi.spyOn(apiClient, 'get').mockResolvedValue(configured);
});

test('Google draws its button to the width of its place, anew only when that changes', async () => {
  const identity = { initialize: vi.fn(), renderButton: vi.fn() };
  window.google = { accounts: { id: identity } };
  const onCredential = vi.fn();
  const inWidth = (width: number) => (
    <div style={{ width }}>
      <GoogleSignInButton onCredential={onCredential} />
    </div>
  );
  const { rerender } = await render(inWidth(300));
  // Polled, because drawing waits for the client id and then for the resize observer.
  await expect
    .poll(() => identity.renderButton.mock.calls.map(([, options]) => options.width))
    .toEqual([300]);
  await rerender(inWidth(300));
  // The second 300 adds no drawing, and 500 is cut to the limit of 360.
  await rerender(inWidth(500));
  await expect
    .poll(() => identity.renderButton.mock.calls.map(([, options]) => options.width))
    .toEqual([300, 360]);
  // Plays Google's part by calling the callback that was handed to `initialize`.
  identity.initialize.mock.calls[0]?.[0].callback({ credential: 'google-1' });
  expect(onCredential).toHaveBeenCalledWith('google-1');
});

test('a missing set-up or script is one quiet line', async () => {
  buildConfig.googleIdentityScript = '';
  // Holds for the first render only; the second gets the configured reply again.
  vi.mocked(apiClient.get).mockResolvedValueOnce({
    status: 200,
    data: { data: { enabled: false, client_id: 'client-1' } },
  });
  const { unmount } = await render(<GoogleSignInButton onCredential={vi.fn()} />);
  await expect.element(page.getByText('Google SSO is awaiting administrator configuration.')).toBeVisible();
  await unmount();
  await render(<GoogleSignInButton onCredential={vi.fn()} />);
  await expect.element(page.getByText('Google sign-in could not load.')).toBeVisible();
});
