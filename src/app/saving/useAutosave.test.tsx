/*
 * Types into a small page that saves through `useAutosave`, and judges the hook by the calls of a
 * mocked `send`, the state it shows and how often it renders. The page stands in a data router,
 * since `useBlocker` works in no other. The mock and the render count are shared, so one is reset
 * before each test and the other as a page opens.
 */
import { createMemoryRouter, RouterProvider } from 'react-router';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { RequestError } from '@/app/http/send';
import { stateOfUnsavedWork } from './unsavedWork';
import { useAutosave } from './useAutosave';

const send = vi.fn<(place: object, edits: Map<string, string>) => Promise<void>>();
let renders = 0;

function Page() {
  renders += 1;
  const { put, state } = useAutosave<{ term: number }, string>({ delay: 200, eyebrow: 'Scores', send });
  return (
    <>
      <input aria-label="Score" onChange={(event) => put({ term: 1 }, 'ana', event.target.value)} />
      <p>{state}</p>
    </>
  );
}

const sent = () => send.mock.calls.map(([, edits]) => edits.get('ana'));

async function openPage() {
  const router = createMemoryRouter([{ path: '/', element: <Page /> }]);
  const screen = await render(<RouterProvider router={router} />);
  // From here on, only renders that typing and saving cause are counted.
  renders = 0;
  await screen.getByLabelText('Score').click();
  return screen;
}

beforeEach(() => {
  send.mockReset().mockResolvedValue(undefined);
});
afterEach(() => vi.useRealTimers());

test('draws the page once for all that is typed until the pause, and twice for its saving', async () => {
  const screen = await openPage();
  await userEvent.keyboard('1234567');
  // The first key turns `saved` into `waiting`; the other six leave the state as it is and draw
  // nothing.
  expect(renders).toBeLessThanOrEqual(1);
  await expect.element(screen.getByText('saved')).toBeVisible();
  expect(renders).toBeLessThanOrEqual(3);
  expect(sent()).toEqual(['1234567']);
});

test('tries again by itself: after a growing pause, and at once when the connection is back', async () => {
  const screen = await openPage();
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  send.mockRejectedValue(new RequestError('Cut off'));
  await userEvent.keyboard('8');
  const after = async (time: number) => {
    await vi.advanceTimersByTimeAsync(time);
    return send.mock.calls.length;
  };
  // The delay of 200 ms brings the first call. Its failure sets a pause of 5,000 ms, the next one
  // 10,000 ms, and each is probed 100 ms before its end.
  expect([
    await after(200),
    await after(4_900),
    await after(100),
    await after(9_900),
    await after(100),
  ]).toEqual([1, 1, 2, 2, 3]);
  expect(stateOfUnsavedWork()).toBe('failed');
  send.mockResolvedValue(undefined);
  // Without this event, the next try would come only after 20,000 ms.
  window.dispatchEvent(new Event('online'));
  expect(await after(0)).toBe(4);
  vi.useRealTimers();
  await expect.element(screen.getByText('saved')).toBeVisible();
  expect(stateOfUnsavedWork()).toBe('saved');
});

test('leaves a refusal to the user', async () => {
  await openPage();
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  send.mockRejectedValue(new RequestError('Refused', { status: 422, data: { message: 'Closed.' } }));
  await userEvent.keyboard('8');
  // Twice the longest pause, so a planned retry would have shown by now.
  await vi.advanceTimersByTimeAsync(600_000);
  window.dispatchEvent(new Event('online'));
  await vi.advanceTimersByTimeAsync(0);
  expect(send).toHaveBeenCalledTimes(1);
});

test('sends all that waits as the page is closed, beside a write that is still unanswered', async () => {
  const screen = await openPage();
  let answer = () => {};
  send.mockImplementationOnce(
    () =>
      new Promise((resolve) => {
        answer = () => resolve();
      }),
  );
  await userEvent.keyboard('8');
  // The first write must be under way before the 9 is typed, or both keys would go out together.
  await vi.waitFor(() => expect(send).toHaveBeenCalledTimes(1));
  await userEvent.keyboard('9');
  const closing = new Event('beforeunload', { cancelable: true });
  window.dispatchEvent(closing);
  expect(sent()).toEqual(['8', '89']);
  // One edit, no failure and no longer pause: the browser has nothing to warn of.
  expect(closing.defaultPrevented).toBe(false);
  answer();
  await expect.element(screen.getByText('saved')).toBeVisible();
  expect(send).toHaveBeenCalledTimes(2);
});
