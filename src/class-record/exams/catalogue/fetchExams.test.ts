/*
 * Checks when the exam list is asked for again and when the failure is passed on. Each case lists
 * the server's answers in the order of the tries, and fake timers skip the waits between them.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { startTestServer } from '@/app/http/testServer';
import { fetchExamsWithRetry } from './fetchExams';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => vi.useRealTimers());

const filters = { term: '2', grade_level: '', section_id: '', subject_id: '' };
const list = [{ id: 3 }];

test.each([
  ['a list that the third try brings', ['unreachable', 'unreachable', { data: { data: list } }], list, 3],
  ['a list that is wrapped once more', [{ data: { data: { data: list } } }], list, 1],
  ['a refusal, at once', [{ status: 500, data: {} }], 'The server answered with 500.', 1],
  ['the end of patience', ['unreachable', 'unreachable', 'unreachable'], 'could not be reached', 3],
] as const)('%s', async (_, answers, outcome, tries) => {
  // The current request is already counted, so the first try reads answer 0.
  const server = startTestServer(() => answers[server.requests.length - 1] as 'unreachable');
  const fetched = fetchExamsWithRetry(filters).catch((failure: Error) => failure.message);
  // Covers both waits, 500 ms after the first try and 1,000 ms after the second.
  await vi.advanceTimersByTimeAsync(1_500);
  if (typeof outcome === 'string') expect(await fetched).toContain(outcome);
  else expect(await fetched).toEqual(outcome);
  expect(server.requests).toHaveLength(tries);
  expect(server.requests[0]).toMatchObject({ params: { term: '2' }, timeout: 8_000 });
});
