/*
 * Runs the queue from createWaitingEdits against a fake server and checks which batches go out, in
 * what order, and which state is reported last. All tests but the one about times go through
 * school, which notes a batch only after its sending has succeeded. The tests steer the timing
 * with what their send callback returns: while that promise is pending, the batch is underway and
 * new edits pile up beside it.
 */
import { expect, test, vi } from 'vitest';
import { setClock } from '@/app/dates/clock';
import { createWaitingEdits } from './waitingEdits';

type Sent = { place: string; edits: Record<string, string> };

function school(send: (sent: Sent) => Promise<void> | void = () => {}) {
  const sent: Sent[] = [];
  const onChange = vi.fn();
  const edits = createWaitingEdits<{ period: string }, string>({
    onChange,
    send: async ({ period }, waiting) => {
      const batch = { place: period, edits: Object.fromEntries(waiting) };
      // Awaited before the push, so a refused batch never shows up in `sent`.
      await send(batch);
      sent.push(batch);
    },
  });
  return { edits, sent, onChange };
}

test('sends each edit to the place where it was made, the last value only', async () => {
  const { edits, sent, onChange } = school();
  edits.put({ period: '1' }, 'ana', 'late');
  edits.put({ period: '2' }, 'ana', 'absent');
  // Replaces ana's first value in the batch of period 1. That batch keeps its place at the front,
  // since batches leave in the order in which their places were first used.
  edits.put({ period: '1' }, 'ana', 'present');
  expect(await edits.flush()).toBe(true);
  expect(sent).toEqual([
    { place: '1', edits: { ana: 'present' } },
    { place: '2', edits: { ana: 'absent' } },
  ]);
  expect(onChange).toHaveBeenLastCalledWith('saved', null);
});

test('sends an edit again that changed on its way, and shares a sending that runs', async () => {
  const { edits, sent } = school(({ edits: { ana } }) => {
    // This put runs while 'late' is underway. It stores a new entry under the same id, so the
    // finished sending removes ben but not ana, and the same run sends ana once more. 'present'
    // triggers no further put, which ends the run.
    if (ana === 'late') edits.put({ period: '1' }, 'ana', 'present');
  });
  edits.put({ period: '1' }, 'ana', 'late');
  edits.put({ period: '1' }, 'ben', 'absent');
  // The second flush gets the promise of the run that the first one started; two separate runs
  // would send more than these two batches.
  await Promise.all([edits.flush(), edits.flush()]);
  expect(sent.map((batch) => batch.edits)).toEqual([{ ana: 'late', ben: 'absent' }, { ana: 'present' }]);
});

test('tells when each edit was made, also after a failure', async () => {
  let time = 0;
  // Each reading of the clock is a minute later, so the three puts below are made at 00:01, 00:02
  // and 00:03.
  const restore = setClock(() => new Date(++time * 60_000));
  const times: Record<string, string>[] = [];
  const edits = createWaitingEdits<{ period: string }, string>({
    onChange: () => {},
    send: async (_place, _edits, madeAt) => {
      times.push(Object.fromEntries([...madeAt].map(([id, at]) => [id, at.slice(11, 16)])));
      // Thrown after the push, so the refused try is recorded too. Ana's entry stays as it was and
      // goes out again with 00:01, while the new put gives ben 00:03.
      if (times.length === 1) throw new Error('refused');
    },
  });
  edits.put({ period: '1' }, 'ana', 'late');
  edits.put({ period: '1' }, 'ben', 'late');
  await edits.flush();
  edits.put({ period: '1' }, 'ben', 'absent');
  await edits.flush();
  // Put back before the expectation, so a mismatch there can't leave the fake clock to later
  // tests.
  restore();
  expect(times).toEqual([
    { ana: '00:01', ben: '00:02' },
    { ana: '00:01', ben: '00:03' },
  ]);
});

test('a page that may end sends the rest beside a batch that is still unanswered, each edit once', async () => {
  const answers: (() => void)[] = [];
  const asked: Record<string, string>[] = [];
  const { edits, onChange } = school(({ edits: batch }) => {
    asked.push(batch);
    return new Promise((resolve) => {
      // Keeps each request open until the test answers it by hand.
      answers.push(resolve);
    });
  });
  edits.put({ period: '1' }, 'ana', 'late');
  const sending = edits.flush();
  edits.put({ period: '1' }, 'ben', 'absent');
  edits.flushAtOnce();
  // The first call sends ben, the only edit not yet underway. This one finds both underway and
  // sends nothing.
  edits.flushAtOnce();
  expect(asked).toEqual([{ ana: 'late' }, { ben: 'absent' }]);
  answers[0]?.();
  // Lets the pending promise steps run first. The run then has no batch left to send, but still
  // waits for ben's answer, so the state stays 'saving'.
  await new Promise((resolve) => setTimeout(resolve));
  expect(onChange).toHaveBeenLastCalledWith('saving', null);
  answers[1]?.();
  expect(await sending).toBe(true);
  expect(asked).toHaveLength(2);
  expect(edits.size).toBe(0);
});

test('keeps what could not be sent', async () => {
  const refused = new Error('refused');
  const send = vi.fn().mockRejectedValueOnce(refused).mockResolvedValue(undefined);
  const { edits, sent, onChange } = school(send);
  edits.put({ period: '1' }, 'ana', 'late');
  expect(await edits.flush()).toBe(false);
  expect(onChange).toHaveBeenLastCalledWith('failed', refused);
  // Edits leave the queue only after a successful send, so the refused one can still be read here.
  expect(edits.of({ period: '1' }).get('ana')).toBe('late');
  expect(await edits.flush()).toBe(true);
  expect(sent).toHaveLength(1);
});

test('keeps what is typed after a discard while the discarded edits are still on their way', async () => {
  let arrive = () => {};
  const { edits, sent } = school(({ edits: { ana } }) => {
    // Only the discarded batch is held back; ben's goes through without waiting.
    if (ana !== 'late') return;
    return new Promise((resolve) => {
      arrive = resolve;
    });
  });
  edits.put({ period: '1' }, 'ana', 'late');
  const sending = edits.flush();
  edits.discard();
  // The discard has dropped the old batch, so this opens a new one under the same key. When the
  // old batch finishes, it must not remove the key, or ben would be lost; the run that is still
  // going sends him.
  edits.put({ period: '1' }, 'ben', 'absent');
  arrive();
  expect(await sending).toBe(true);
  expect(sent.at(-1)?.edits).toEqual({ ben: 'absent' });
});

test('asks the server once where nothing waits, and leaves nothing behind when that fails', async () => {
  const send = vi.fn().mockRejectedValueOnce(new Error('refused')).mockResolvedValue(undefined);
  const { edits, sent } = school(send);
  // Naming a place creates a batch without edits, and such a batch is sent as well. On failure it
  // is removed because it is empty, so the next flush has nothing to do and answers true without
  // calling send.
  expect(await edits.flush({ period: '1' })).toBe(false);
  expect(await edits.flush()).toBe(true);
  expect(send).toHaveBeenCalledTimes(1);
  expect(await edits.flush({ period: '1' })).toBe(true);
  expect(sent).toEqual([{ place: '1', edits: {} }]);
});
