import { Suspense } from 'react';
import { afterEach, expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import { lazyScreen } from './lazyScreen';

afterEach(() => vi.restoreAllMocks());

test('a screen that was never loaded says so offline, and takes nothing else down', async () => {
  vi.spyOn(navigator, 'onLine', 'get').mockReturnValue(false);
  const Screen = lazyScreen(() => Promise.reject(new TypeError('Failed to fetch')));
  const page = await render(
    <Suspense>
      <p>Menu</p>
      <Screen />
    </Suspense>,
  );
  await expect.element(page.getByRole('alert')).toHaveTextContent('not on this device yet');
  await expect.element(page.getByText('Menu')).toBeVisible();
  expect(document.documentElement.dataset.loading).toBeUndefined();
});
