/*
 * Drives whole exam runs against a test server, a test device and a fake clock. `begin` brings a
 * run to its open questions; the tests then answer, submit, lose the connection or close the page,
 * and check the state shown, the requests sent and what stays on the device. Server, device and
 * replies are shared variables that are set anew before each test. `navigation` has to be set
 * before `begin`, which loads the session, whereas `submitReply` is looked up at each request and
 * may change midway.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { setAuthToken } from '@/app/http/apiClient';
import { startTestServer } from '@/app/http/testServer';
import { createExamRun } from './examRun';
import { findPendingExamSubmission, listRefusedSubmissions } from './submissionStore';
import { openTestDevice } from './testDevice';

let device: ReturnType<typeof openTestDevice>;
let submitReply: Parameters<typeof startTestServer>[0];
let server: ReturnType<typeof startTestServer>;

const question = (slot: number) => ({ slot, html: '' });
const sequential = { method: 'sequential', question_count: 3, current_page: 0, has_next_page: true };
const session = {
  exam: { id: 3, title: 'Term exam' },
  attempt: { id: 7 },
  pages: [{ questions: [question(1), question(2)] }],
};
/**
 * Goes into the session reply. Empty means not sequential, so there is no next page and `submit`
 * hands in at once.
 */
let navigation = {};
const receipt = {
  finished: true,
  synchronized: true,
  recorded: true,
  receipt_id: 31,
  score: 2,
  max_score: 3,
};
const confirmed = { data: { message: 'Done.', data: receipt } };
const refusal = (status: number, message: string) => ({ status, data: { message } });

beforeEach(() => {
  vi.useFakeTimers();
  // Without a token `isHeld` is false, and a submit that has an integrity reason returns early.
  setAuthToken('token');
  navigation = {};
  device = openTestDevice();
  submitReply = () => confirmed;
  server = startTestServer((request) => {
    if (request.url.endsWith('/submit')) return submitReply?.(request);
    if (request.url.endsWith('/session')) return { data: { data: { ...session, navigation } } };
    return { data: { data: { exam_id: 3 } } };
  });
});
afterEach(() => vi.useRealTimers());

/**
 * Advancing by 0 ms lets the work that `open` has started settle before `launch`, which does
 * nothing outside the catalogue phase. `launch` and `start` put their failures into the state
 * instead of throwing, so the check of the phase stops a test here if either went wrong.
 */
async function begin() {
  const run = createExamRun(1);
  const close = run.open();
  await vi.advanceTimersByTimeAsync(0);
  await run.launch({ id: 3 });
  await run.start();
  expect(run.state.get().phase).toBe('answering');
  return { run, close };
}
const sent = () =>
  server.requests.filter(({ url }) => url.endsWith('/submit')).map(({ data }) => JSON.parse(data ?? ''));

// Each row gives the reply, the number of submit requests, the state shown and the number of
// stored submissions. A missing receipt number, no reply and a 503 are each tried three times and
// stay stored. The two 409 replies reopen the questions and leave no submission behind. A 422 is
// not tried again, yet is kept with its refusal.
test.each([
  [
    'a receipt',
    () => confirmed,
    1,
    { phase: 'ended', message: 'Done. Score synchronized: 2 / 3. Recording receipt #31.' },
    0,
  ],
  [
    'no receipt number',
    () => ({ data: { data: { ...receipt, receipt_id: null } } }),
    3,
    { phase: 'synchronizing', message: expect.stringContaining('could not reach the exam service') },
    1,
  ],
  ['no reply', () => 'unreachable' as const, 3, { phase: 'synchronizing' }, 1],
  [
    'a server in trouble',
    () => refusal(503, 'Later.'),
    3,
    { phase: 'synchronizing', error: 'Later.', message: expect.stringContaining('has not confirmed') },
    1,
  ],
  [
    'a start event',
    () => refusal(409, 'The monitor is still initializing.'),
    1,
    { phase: 'answering', error: expect.stringContaining('ignored a startup event') },
    0,
  ],
  [
    'open pages',
    () => refusal(409, 'It still has unanswered pages.'),
    1,
    { phase: 'answering', error: expect.stringContaining('still in progress') },
    0,
  ],
  [
    'a refusal',
    () => refusal(422, 'Not yours.'),
    1,
    { phase: 'synchronizing', error: 'Not yours.', submission: { refusal: 'Not yours.' } },
    1,
  ],
])('a submission that is answered with %s', async (_, reply, tries, shown, kept) => {
  submitReply = reply;
  const { run } = await begin();
  run.answer({ 'q7:1_answer': 'x' });
  await run.submit();
  expect(sent()).toHaveLength(tries);
  expect(run.state.get()).toMatchObject(shown);
  // Pending and refused submissions are looked up separately. The filter drops the undefined of a
  // search that found nothing, and a total of 1 also shows that no submission turns up in both.
  const stored = [await findPendingExamSubmission(1), ...(await listRefusedSubmissions(1))];
  expect(stored.filter(Boolean)).toHaveLength(kept);
  // Whatever came of it, the learner's answers are somewhere.
  if (run.state.get().phase === 'answering') expect(run.answers()).toEqual({ 'q7:1_answer': 'x' });
});

test('the position is asked for once the school wants one, whatever the list said', async () => {
  const launches: unknown[] = [];
  startTestServer(({ data = '{}' }) => {
    launches.push(JSON.parse(data).location?.latitude);
    // The push comes first, so a length of 1 means the first launch, which carries no position.
    // The refusal code makes `launch` ask the device and try once more.
    return launches.length === 1
      ? { status: 422, data: { message: 'Your location is needed.', code: 'not_at_school' } }
      : { data: { data: { exam_id: 3 } } };
  });
  const coords = { latitude: 14.2, longitude: 121.4, accuracy: 12 };
  const geolocation = {
    getCurrentPosition: (done: (fix: object) => void) => done({ coords, timestamp: Date.now() }),
  };
  Object.assign(device.connection, { geolocation });
  const run = createExamRun(1);
  await run.launch({ id: 3 });
  expect(run.state.get()).toMatchObject({ phase: 'warning' });
  expect(launches).toEqual([undefined, 14.2]);
});

test('without signal the answers wait, and leave as soon as it is back', async () => {
  const { run } = await begin();
  run.answer({ 'q7:1_answer': 'x' });
  device.connection.onLine = false;
  await run.submit();
  expect(run.state.get()).toMatchObject({
    phase: 'synchronizing',
    error: expect.stringContaining('This device is offline.'),
  });
  expect(sent()).toEqual([]);
  device.connection.onLine = true;
  device.frame.dispatchEvent(new Event('online'));
  await vi.advanceTimersByTimeAsync(0);
  // Only question 1 has an answer, so it alone is listed in `slots` and counted.
  expect(sent()).toMatchObject([{ responses: { 'q7:1_answer': 'x', slots: '1' }, answered_count: 1 }]);
  expect(run.state.get().phase).toBe('ended');
  // The key with the kept answers is gone after the receipt; only the one for submissions remains.
  expect([...device.stored.keys()]).toEqual(['nimbra.exam.submissions.v1']);
});

test('with a server out of reach it tries again by itself, ever less often', async () => {
  submitReply = () => 'unreachable';
  const { run } = await begin();
  await run.submit();
  // `submit` itself makes three tries, and a second round of three follows within 5 seconds. The
  // next wait is 10 seconds: nothing more is sent after 9 of them, and the last second brings the
  // confirmed try.
  await vi.advanceTimersByTimeAsync(5_000);
  expect(sent()).toHaveLength(6);
  await vi.advanceTimersByTimeAsync(9_000);
  expect(sent()).toHaveLength(6);
  submitReply = () => confirmed;
  await vi.advanceTimersByTimeAsync(1_000);
  expect(run.state.get().phase).toBe('ended');
});

test('after a crash the learner goes on at the same question with the same answers', async () => {
  const { run } = await begin();
  run.answer({ 'q7:1_answer': 'x', 'q7:2_flagged': '0' });
  // `turnTo` waits until the answers are kept on the device, so the second run can find both them
  // and the position.
  await run.turnTo(1);
  // A page that has crashed ends without a word, and the store may need a second try after it.
  const { getItem } = device.localStorage;
  // `delete` is true only the first time, so the first read of this key throws and later ones
  // succeed.
  const shut = new Set(['nimbra.exam.answers.v1:1:7']);
  device.localStorage.getItem = (key) => {
    if (shut.delete(key)) throw new Error('The connection was lost.');
    return getItem(key);
  };
  const { run: next } = await begin();
  expect(next.state.get()).toMatchObject({ phase: 'answering', position: 1 });
  expect(next.answers()).toEqual({ 'q7:1_answer': 'x', 'q7:2_flagged': '0' });
});

test('whose session ends goes on at the same question after signing in', async () => {
  const { run, close } = await begin();
  run.answer({ 'q7:1_answer': 'x' });
  await run.turnTo(1);
  await vi.advanceTimersByTimeAsync(60_000);
  setAuthToken(null);
  // The way to the sign-in page ends this one, which the monitor sees too.
  await run.submit('screen_switch');
  // Closing drops the attempt without handing it in, so the next run can take up the same one.
  close();
  await vi.advanceTimersByTimeAsync(0);
  expect(await findPendingExamSubmission(1)).toBeUndefined();
  setAuthToken('another token');
  const { run: next } = await begin();
  expect(next.state.get()).toMatchObject({ phase: 'answering', position: 1 });
  expect(next.answers()).toEqual({ 'q7:1_answer': 'x' });
});

test('who leaves by a link has submitted, and finds the receipt on return', async () => {
  const { run, close } = await begin();
  run.answer({ 'q7:1_answer': 'x' });
  // The questions have only just appeared. At exactly 3,000 ms, the value of `armedAfter`, leaving
  // begins to count.
  expect(run.isHeld()).toBe(false);
  await vi.advanceTimersByTimeAsync(3_000);
  expect(run.isHeld()).toBe(true);
  expect(await run.leave()).toBe(true);
  close();
  // `leave` resolves once the submission is stored and doesn't wait for the sending, which gets
  // its turn here.
  await vi.advanceTimersByTimeAsync(0);
  expect(sent()).toMatchObject([{ integrity_reason: 'screen_switch', responses: { 'q7:1_answer': 'x' } }]);
  run.open();
  await vi.advanceTimersByTimeAsync(0);
  expect(run.state.get()).toMatchObject({ phase: 'ended', message: expect.stringContaining('#31') });
});

test('nothing is sent that is not safe on the device', async () => {
  const { run } = await begin();
  device.localStorage.setItem = () => {
    throw new Error('full');
  };
  // Leaving is refused and the questions come back, so the `submit` below starts from an open exam
  // and fails on the same full storage.
  expect(await run.leave()).toBe(false);
  await run.submit();
  expect(sent()).toEqual([]);
  expect(run.state.get()).toMatchObject({
    phase: 'answering',
    error: expect.stringContaining('could not protect a local copy'),
  });
});

test('a page is handed in with its own answers, and a submission has those of all pages', async () => {
  navigation = sequential;
  const { run } = await begin();
  run.answer({ 'q7:1_answer': 'x' });
  // With a next page to come, `submit` asks for that page instead of handing in. When this fails,
  // the current questions stay open with an error.
  server.answer = () => 'unreachable';
  await run.submit();
  expect(run.state.get()).toMatchObject({ phase: 'answering', loading: false, error: expect.any(String) });
  const last = { ...sequential, question_offset: 2, current_page: 1, has_next_page: false };
  server.answer = ({ url }) =>
    url.endsWith('/page')
      ? { data: { data: { page: { questions: [question(3)] }, navigation: last } } }
      : confirmed;
  await run.submit();
  expect(server.requests.at(-1)?.data).toContain('"page":1,"responses":{"q7:1_answer":"x","slots":"1"}');
  run.answer({ 'q7:3_answer': 'z' });
  await run.submit();
  // The answer from the first page is still there, though that page is no longer shown. Question 2
  // was left blank, so `slots` passes over it.
  expect(sent()).toMatchObject([{ responses: { 'q7:1_answer': 'x', 'q7:3_answer': 'z', slots: '1,3' } }]);
});
