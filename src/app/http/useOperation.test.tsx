/*
 * Checks how `useOperation` deals with writes that overlap, using a write whose answer is held
 * back until the test gives it. `run` takes a name and a write and resolves to true or false,
 * while `busy` and `outcome` show the same on the screen. By default a different write is turned
 * away while one is running; with `inTurn` it waits for its turn.
 */
import { expect, test } from 'vitest';
import { renderHook } from 'vitest-browser-react';
import { ShownError } from './reply';
import { useOperation } from './useOperation';

function laterText() {
  // The placeholder is replaced before the return below, because a promise runs its function at
  // once. The returned `answer` is therefore the real resolver.
  let answer = (_text: string) => {};
  const text = new Promise<string>((resolve) => {
    answer = resolve;
  });
  return { answer, write: () => text };
}

test('one write runs at a time: a second press joins it, another write is dropped', async () => {
  const { result } = await renderHook(() => useOperation());
  const { answer, write } = laterText();
  let writes = 0;
  const save = () =>
    result.current.run('save', () => {
      writes += 1;
      return write();
    });
  const both = Promise.all([save(), save()]);
  await expect.poll(() => result.current.busy).toBe('save');
  // Another name gets false straight away, while `save` is still unanswered; its write isn't
  // queued for later.
  expect(await result.current.run('remove', async () => 'Removed.')).toBe(false);
  answer('Saved.');
  expect(await both).toEqual([true, true]);
  expect(writes).toBe(1);
  await expect
    .poll(() => result.current)
    .toMatchObject({ busy: null, outcome: { text: 'Saved.', failed: false } });

  const refused = result.current.run('save', () => Promise.reject(new ShownError('Name it first.')));
  // A failed write doesn't reject: `run` resolves to false and the error's text becomes the
  // outcome.
  expect(await refused).toBe(false);
  await expect.poll(() => result.current.outcome).toMatchObject({ text: 'Name it first.', failed: true });
});

test('an answer that comes after the screen has moved on shows nothing, and the next write can start', async () => {
  const { result } = await renderHook(() => useOperation());
  const { answer, write } = laterText();
  const late = result.current.run('save', write);
  await expect.poll(() => result.current.busy).toBe('save');
  // Clearing gives up the wait for `save`, so `next` can run before `save` is answered. The late
  // answer then yields false and leaves the newer outcome in place.
  result.current.clear();
  expect(await result.current.run('next', async () => 'Next is done.')).toBe(true);
  answer('Saved.');
  expect(await late).toBe(false);
  await expect.poll(() => result.current).toMatchObject({ busy: null, outcome: { text: 'Next is done.' } });
});

test('in turn, the next write waits, and a failure is told though the reader has gone on', async () => {
  const { result } = await renderHook(() => useOperation(undefined, { inTurn: true }));
  const { answer, write } = laterText();
  const first = result.current.run('approve 1', async () => {
    throw new ShownError(await write());
  });
  const second = result.current.run('approve 2', async () => 'Approved.');
  // Unlike without `inTurn`, clearing doesn't silence the write under way. Its failure is shown,
  // and the success of `approve 2` after it doesn't cover it.
  result.current.clear();
  answer('Somebody was first.');
  expect(await Promise.all([first, second])).toEqual([false, true]);
  await expect
    .poll(() => result.current)
    .toMatchObject({ busy: null, outcome: { text: 'Somebody was first.', failed: true } });
});

test('in turn, a failure is over once the same write has succeeded', async () => {
  const { result } = await renderHook(() => useOperation(undefined, { inTurn: true }));
  const { run } = result.current;
  const { answer, write } = laterText();
  const refused = run('approve 1', () => Promise.reject(new ShownError('Somebody was first.')));
  const next = run('approve 2', write);
  expect(await refused).toBe(false);
  // Only the name links this to the failed write. It queues behind `approve 2`, and its success
  // removes the failure, so no outcome is left.
  const again = run('approve 1', async () => undefined);
  answer('');
  expect(await Promise.all([next, again])).toEqual([true, true]);
  await expect.poll(() => result.current).toMatchObject({ busy: null, outcome: null });
});
