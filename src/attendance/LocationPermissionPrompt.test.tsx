/*
 * Tests the location prompt with a faked browser permission and position. The variable permission
 * is what the query reports, and locate is swapped within a test to refuse or to find the device.
 * Session storage is emptied before each test, so nothing kept for one session reaches the next.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { holdTimers } from '@/app/ui/testTime';
import { LocationPermissionPrompt } from './LocationPermissionPrompt';

let permission: PermissionState;
let locate: Geolocation['getCurrentPosition'];

beforeEach(() => {
  sessionStorage.clear();
  permission = 'prompt';
  vi.spyOn(navigator.permissions, 'query').mockImplementation(
    async () => ({ state: permission }) as PermissionStatus,
  );
  // Calls locate through a wrapper, so that a function assigned after this line is the one used.
  vi.spyOn(navigator.geolocation, 'getCurrentPosition').mockImplementation((...args) => locate(...args));
});
afterEach(() => {
  vi.restoreAllMocks();
});

const dialog = page.getByRole('dialog');
const button = (name: string) => page.getByRole('button', { name, exact: true });
/** The prompt comes up after a second without work. */
const stayedClosed = async () => {
  // The extra 300 ms let that second run out; checked at once, a prompt that is still to come
  // would pass as closed.
  await new Promise((resolve) => setTimeout(resolve, 1_300));
  await expect.element(dialog).not.toBeInTheDocument();
};

test('helps to allow the location, and leaves when it works', async () => {
  await render(<LocationPermissionPrompt userId={7} required />);
  await expect.element(button('Enable location')).toBeVisible();
  // Code 1 is the Geolocation API's PERMISSION_DENIED.
  locate = (_, failed) => failed?.({ code: 1 } as GeolocationPositionError);
  await button('Enable location').click();
  await expect.element(page.getByRole('alert')).toHaveTextContent(/^Location is blocked\. Open this app/);
  // An accuracy of 8.6 is shown rounded, as 9 m.
  locate = (found) => found({ coords: { accuracy: 8.6 } } as GeolocationPosition);
  // Taken before the click, because the dialog leaves by itself after success and its message has
  // to be read first.
  const pause = holdTimers();
  await button('Try location again').click();
  await expect.element(page.getByText('Location is ready · accuracy 9 m.')).toBeVisible();
  pause();
  await expect.element(dialog).not.toBeInTheDocument();
});

test('"Not now" holds for the session of this user', async () => {
  const first = await render(<LocationPermissionPrompt userId={7} required />);
  await expect.element(button('Not now')).toBeVisible();
  await button('Not now').click();
  // A fresh mount shows that the dismissal outlives the component; user 8 further down shows that
  // it doesn't carry over to someone else.
  await first.unmount();
  const second = await render(<LocationPermissionPrompt userId={7} required />);
  await stayedClosed();
  await second.unmount();
  await render(<LocationPermissionPrompt userId={8} required />);
  await expect.element(dialog).toBeVisible();
});

test('says nothing when the location is allowed', async () => {
  permission = 'granted';
  await render(<LocationPermissionPrompt userId={7} required />);
  await stayedClosed();
});
