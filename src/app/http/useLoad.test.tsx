/*
 * Drives `useLoad` with requests that are answered by hand, so that replies can come late, out of
 * order or not at all. Requests are numbered in the order they were sent, and the length of the
 * list tells whether the hook has asked again. Mounting, changed inputs and `reload` ask openly;
 * the `nimbra:maybe-saved` and `online` events make the hook read unasked. Most checks compare
 * what stays on the screen with how many requests have gone out.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { renderHook } from 'vitest-browser-react';
import { announce } from '@/app/events';
import { holdPages } from './readAnew';
import { ShownError } from './reply';
import { RequestError } from './send';
import { useLoad } from './useLoad';

/** Requests that the test answers when it wants to, by number. */
function openRequests() {
  // Answered requests stay in the list, so `open[2]` is the third one sent, whatever became of the
  // others.
  const open: { answer: (text: string) => void; refuse: (error: Error) => void }[] = [];
  const load = () =>
    new Promise<string>((answer, refuse) => {
      // A promise runs this function at once, so the request is listed as soon as `load` is
      // called. The abort signal is ignored: an aborted request can still be answered, which is
      // what puts the hook's check for the newest request to work.
      open.push({ answer, refuse });
    });
  return { open, load };
}

test('shows what the newest request answered, whichever comes last', async () => {
  const { open, load } = openRequests();
  const { result, rerender, act } = await renderHook((section?: number) => useLoad(load, [section]));
  await rerender(2);
  await act(async () => open[1]?.answer('section 2'));
  // The first request lost its place when the section changed. Its controller is no longer the
  // latest one, so its answer is thrown away.
  await act(async () => open[0]?.answer('section 1'));
  expect(result.current).toMatchObject({ data: 'section 2', loading: false });
  // Other inputs make another key, and data of a former key is dropped at once. A reload under the
  // same key would have kept it.
  await rerender(3);
  expect(result.current).toMatchObject({ data: null, loading: true });
});

test('keeps what is shown during a reload and after its failure', async () => {
  const { open, load } = openRequests();
  const { result, act } = await renderHook(() => useLoad(load, []));
  await act(async () => open[0]?.answer('roster'));
  await act(() => void result.current.reload());
  expect(result.current).toMatchObject({ data: 'roster', loading: true });
  await act(async () => open[1]?.refuse(new ShownError('No connection.')));
  expect(result.current).toMatchObject({ data: 'roster', loading: false, error: 'No connection.' });
});

test('what may have been saved is read unasked, and shows neither that nor its failure', async () => {
  const { open, load } = openRequests();
  const { result, act } = await renderHook(() => useLoad(load, []));
  await act(async () => open[0]?.answer('as it was'));
  await act(() => announce('nimbra:maybe-saved'));
  const asItWas = { data: 'as it was', loading: false, error: '' };
  expect(result.current).toMatchObject(asItWas);
  // An unasked reading that fails leaves the state untouched as long as no earlier failure is on
  // the screen, so `error` stays empty here.
  await act(async () => open[1]?.refuse(new ShownError('No connection.')));
  expect(result.current).toMatchObject(asItWas);
  await act(() => announce('nimbra:maybe-saved'));
  await act(async () => open[2]?.answer('as saved'));
  expect(result.current.data).toBe('as saved');
});

test('a reload that was asked for under former inputs reads what is shown now', async () => {
  const { open, load } = openRequests();
  const { result, rerender, act } = await renderHook((section?: number) => useLoad(load, [section]));
  // Taken from the first render on purpose. `reload` looks up the current inputs when it is
  // called; had it kept its own, the answer would be stored under the former section's key and not
  // be shown.
  const { reload } = result.current;
  await rerender(2);
  await act(async () => open[1]?.answer('section 2'));
  await act(() => void reload());
  await act(async () => open[2]?.answer('section 2, as it is now'));
  expect(result.current).toMatchObject({ data: 'section 2, as it is now', loading: false });
});

test('a reading after a decision asks for no other list, unless it cuts off one that was asked for', async () => {
  const { open, load } = openRequests();
  const { result, act } = await renderHook(() => useLoad(load, []));
  await act(async () => open[0]?.answer('three wait'));
  // The second call cuts off the first, `open[1]`. That one was itself no request for another
  // list, so the reading still counts as unasked.
  for (const _decision of [1, 2]) await act(() => void result.current.catchUp());
  await act(async () => open[2]?.answer('one waits'));
  expect(result.current).toMatchObject({ data: 'one waits', isUnasked: true });
  await act(() => void result.current.reload());
  // This cuts off `open[3]`, a real reload. Somebody is still waiting for that list, so the reply
  // in `open[4]` must not pass as unasked.
  await act(() => void result.current.catchUp());
  await act(async () => open[4]?.answer('none waits'));
  expect(result.current).toMatchObject({ data: 'none waits', isUnasked: false });
});

test("what a write answered isn't overwritten by a request sent before it", async () => {
  const { open, load } = openRequests();
  const { result, act } = await renderHook(() => useLoad(load, []));
  // `setData` aborts the first request and clears its controller, so the answer that follows finds
  // itself outdated.
  await act(() => result.current.setData('as saved'));
  await act(async () => open[0]?.answer('as it was'));
  expect(result.current.data).toBe('as saved');
});

test('sends nothing until it is enabled', async () => {
  const { open, load } = openRequests();
  const { result, rerender } = await renderHook((enabled?: boolean) =>
    useLoad(load, [], { enabled: enabled === true }),
  );
  // While the hook is disabled, `reload` resolves without calling `load`; otherwise the list would
  // already hold one request here.
  await result.current.reload();
  expect(result.current.loading).toBe(false);
  expect(open).toHaveLength(0);
  await rerender(true);
  expect(open).toHaveLength(1);
});

test('what may have been saved is read until the server has answered, but never behind a dialog', async () => {
  const { open, load } = openRequests();
  const { result, act, unmount } = await renderHook(() => useLoad(load, []));
  await act(async () => open[0]?.answer('as it was'));
  const tryAgain = () => act(() => void window.dispatchEvent(new Event('online')));
  const lost = new RequestError('The server could not be reached.');
  await act(() => announce('nimbra:maybe-saved'));
  await act(async () => open[1]?.refuse(lost));
  // Stands for an open dialog until the returned function is called. The reading is still owed
  // meanwhile, but `online` must not start it.
  const close = holdPages();
  await tryAgain();
  expect(open).toHaveLength(2);
  close();
  await expect.poll(() => open.length).toBe(3);
  // One that was opened before the reply has come holds it off, too.
  const closeNext = holdPages();
  // The reply arrives while a dialog is open, so it is not shown and doesn't count as an answer.
  // That is why closing the dialog sends a fourth request rather than showing this one.
  await act(async () => open[2]?.answer('as saved'));
  expect(result.current.data).toBe('as it was');
  closeNext();
  await expect.poll(() => open.length).toBe(4);
  await act(async () => open[3]?.answer('as saved'));
  expect(result.current).toMatchObject({ data: 'as saved', loading: false, error: '' });
  // The fourth reply settled the matter, so a new connection has nothing left to ask for.
  await tryAgain();
  expect(open).toHaveLength(4);

  await act(() => announce('nimbra:maybe-saved'));
  await act(async () => open[4]?.refuse(lost));
  await unmount();
  // The lost fifth request would be tried again now, had unmounting not ended the retries.
  await tryAgain();
  expect(open).toHaveLength(5);
});

test('what was read for other inputs is not tried again once they have changed', async () => {
  const { open, load } = openRequests();
  const { result, act, rerender } = await renderHook((month?: string) => useLoad(load, [month]));
  await act(async () => open[0]?.answer('of the year'));
  // Two presses without an answer, one after the other.
  for (const _press of [1, 2]) await act(() => announce('nimbra:maybe-saved'));
  await rerender('June');
  // The second press sent nothing while the first reading was under way, so `open[1]` is that
  // reading and `open[2]` is June's. Refusing the old one must start neither a retry nor the
  // second press's reading for the former inputs.
  await act(async () => open[1]?.refuse(new DOMException('Aborted', 'AbortError')));
  await act(async () => open[2]?.answer('of June'));
  expect(result.current).toMatchObject({ data: 'of June', loading: false });
  expect(open).toHaveLength(3);
});

test('a hidden page asks for what may have been saved once it is back in sight', async () => {
  const { open, load } = openRequests();
  const { act } = await renderHook(() => useLoad(load, []));
  await act(async () => open[0]?.answer('as it was'));
  await act(() => announce('nimbra:maybe-saved'));
  await act(async () => open[1]?.refuse(new RequestError('The server could not be reached.')));
  const hidden = vi.spyOn(document, 'hidden', 'get').mockReturnValue(true);
  await act(() => void window.dispatchEvent(new Event('online')));
  expect(open).toHaveLength(2);
  hidden.mockRestore();
  await act(() => void document.dispatchEvent(new Event('visibilitychange')));
  expect(open).toHaveLength(3);
});

test('an old copy of the device is no answer to what may have been saved', async () => {
  const answers = [{ text: 'as it was' }, { text: 'older', cachedAt: '2026-10-06' }, { text: 'as saved' }];
  // This `load` is a new function on each render. That sends no request by itself, as only the
  // inputs and `enabled` do; the hook calls whichever function is the latest.
  const { result, act } = await renderHook(() => useLoad(async () => answers.shift(), []));
  await act(async () => announce('nimbra:maybe-saved'));
  expect(result.current.data?.text).toBe('as it was');
  await act(async () => void window.dispatchEvent(new Event('online')));
  expect(result.current.data?.text).toBe('as saved');
});

test('what the school has left unanswered is asked for again, one thing at a time until it answers', async () => {
  // Only intervals are faked, so that the retry can be moved on by hand while timeouts go on in
  // real time.
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval'] });
  onTestFinished(() => void vi.useRealTimers());
  const { open, load } = openRequests();
  const { result, act } = await renderHook(() => [useLoad(load, []), useLoad(load, [])] as const);
  const lost = new RequestError('The server could not be reached.');
  await act(async () => {
    for (const request of open) request.refuse(lost);
  });
  const failed = { data: null, loading: false, failure: lost };
  const wait = () => act(() => vi.advanceTimersByTimeAsync(30_000));
  await wait();
  // Two readings are waiting but only one is sent, so a server that is down gets one request per
  // turn: 2 + 1 = 3.
  expect(open).toHaveLength(3);
  await act(async () => open[2]?.refuse(new RequestError('Unavailable.', { status: 503, data: null })));
  // A 503 is no answer either, so the screen keeps the first failure instead of changing to this
  // one.
  expect(result.current).toMatchObject([failed, failed]);
  await wait();
  expect(open).toHaveLength(4);
  await act(async () => open[3]?.answer('roster'));
  // The first answer lets the other reading go out at once, without another wait. Which of the two
  // hooks went first is left open, hence the sorting below.
  await act(async () => open[4]?.answer('options'));
  expect(result.current.map(({ data, error }) => [data, error]).sort()).toEqual([
    ['options', ''],
    ['roster', ''],
  ]);
  await wait();
  expect(open).toHaveLength(5);
});

test('what a page lacks waits for the end of a dialog, and what the dialog lacks does not wait for the page', async () => {
  const { open, load } = openRequests();
  const { result, rerender, act } = await renderHook((isOpen?: boolean) => {
    const page = useLoad(load, []);
    return { page, dialog: useLoad(load, [], { enabled: isOpen === true }) };
  });
  const lost = new RequestError('The server could not be reached.');
  await act(async () => open[0]?.answer('as it was'));
  await act(() => void result.current.page.reload());
  await act(async () => open[1]?.refuse(lost));
  onTestFinished(holdPages());
  await rerender(true);
  // The dialog's hook has nothing to show yet, so its retry may run although pages are held. The
  // page still has its old data and has to wait, which leaves `open[3]` to the dialog.
  await act(async () => open[2]?.refuse(lost));
  await act(() => void window.dispatchEvent(new Event('online')));
  await act(async () => open[3]?.answer('options'));
  expect(open).toHaveLength(4);
  expect(result.current).toMatchObject({ page: { data: 'as it was' }, dialog: { data: 'options' } });
});

test('an old copy of the device stays in sight until the school answers', async () => {
  const copy = { text: 'as it was', cachedAt: '2026-10-05T07:33:00+08:00' };
  const load = vi.fn<() => Promise<{ text: string }>>().mockResolvedValue(copy);
  const { result, act } = await renderHook(() => useLoad(load, []));
  const connect = () => act(async () => void window.dispatchEvent(new Event('online')));
  await connect();
  // The second reply is a copy as well. It changes nothing and the asking goes on, until a reply
  // without `cachedAt` ends it at three calls.
  expect(result.current.data).toBe(copy);
  load.mockResolvedValue({ text: 'as it is' });
  await connect();
  await connect();
  expect(result.current.data?.text).toBe('as it is');
  expect(load).toHaveBeenCalledTimes(3);
});

// The counts include the first load and the failed reload, so 2 means no retry and 3 means one. A
// 403 is an answer and ends the matter. Lasting data that is already shown is left alone, even
// after a lost reply.
test.each([
  ['a refusal', {}, new RequestError('Forbidden.', { status: 403, data: null }), 2],
  ['a reload under a form', { isLasting: true }, new RequestError('The server could not be reached.'), 2],
  ['another reload', {}, new RequestError('The server could not be reached.'), 3],
])('after %s has failed, it is asked for as often as is good', async (_what, options, failure, times) => {
  const { open, load } = openRequests();
  const { result, act } = await renderHook(() => useLoad(load, [], options));
  await act(async () => open[0]?.answer('as it was'));
  await act(() => void result.current.reload());
  await act(async () => open[1]?.refuse(failure));
  await act(() => void window.dispatchEvent(new Event('online')));
  expect(open).toHaveLength(times);
  expect(result.current.data).toBe('as it was');
});
