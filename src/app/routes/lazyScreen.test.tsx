/*
 * Checks two promises of lazily loaded screens: they wait for their fonts, and a failed load
 * offline becomes a notice instead of an error.
 */
import { Suspense } from 'react';
import { afterEach, expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import { lazyScreen } from './lazyScreen';

afterEach(() => vi.restoreAllMocks());

test('a screen comes with its letters, so that none of its rows moves later', async () => {
  // Holds back the font loading until the test calls it.
  let bring = (_: FontFace[]) => {};
  vi.spyOn(document.fonts, 'load').mockReturnValue(
    new Promise((resolve) => {
      bring = resolve;
    }),
  );
  const Screen = lazyScreen(async () => () => <p>Learners</p>);
  const page = await render(
    <Suspense fallback="Loading">
      <Screen />
    </Suspense>,
  );
  // The screen's own code resolves at once, so if the fallback still shows after this pause, the
  // fonts are what it waits for.
  await new Promise((resolve) => setTimeout(resolve, 100));
  expect(page.container.textContent).toBe('Loading');
  bring([]);
  await expect.element(page.getByText('Learners')).toBeVisible();
});

test('a screen that was never loaded says so offline, and takes nothing else down', async () => {
  // Being offline matters: online, the same failure would be thrown on to an error boundary.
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
  // The loading mark must go after a failed load too.
  expect(document.documentElement.dataset.loading).toBeUndefined();
});
