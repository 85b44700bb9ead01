/*
 * Runs the submission store against a test device whose stored texts can be read, replaced or made
 * to fail. The tests cover the order of entries, changes from another tab, a failing read, and
 * refusals.
 */
import { beforeEach, expect, test } from 'vitest';
import {
  findPendingExamSubmission,
  listRefusedSubmissions,
  removePendingExamSubmission,
  savePendingExamSubmission,
} from './submissionStore';
import { openTestDevice } from './testDevice';

const key = 'nimbra.exam.submissions.v1';
let device: ReturnType<typeof openTestDevice>;
beforeEach(() => {
  device = openTestDevice();
});

const submission = (actor_id: number, attempt_id: number, answer = 'a') => ({
  actor_id,
  payload: {
    exam_id: 3,
    attempt_id,
    responses: { 'q4:1_answer': answer },
    answered_count: 1,
    question_count: 1,
    integrity_reason: null,
  },
  exam: { id: 3, title: 'Term exam' },
  answered_count: 1,
  question_count: 1,
});
/**
 * Reads the raw list, so that order and owner are checked as stored, before the store's functions
 * filter them.
 */
const entries = () =>
  JSON.parse(device.stored.get(key) ?? '{}').submissions.map(
    (entry: { actor_id: number; attempt_id: number }) => `${entry.actor_id}:${entry.attempt_id}`,
  );

test('one submission for each attempt, and those of others stay', async () => {
  await savePendingExamSubmission(submission(1, 7));
  await savePendingExamSubmission(submission(2, 8));
  await savePendingExamSubmission(submission(1, 9));
  await savePendingExamSubmission(submission(1, 7, 'b'));
  // The new submission of attempt 7 drops the old entry and is added at the end, so 1:9 is now the
  // first of user 1.
  expect(entries()).toEqual(['2:8', '1:9', '1:7']);
  expect((await findPendingExamSubmission(1))?.attempt_id).toBe(9);
  await removePendingExamSubmission(1, 9);
  expect((await findPendingExamSubmission(1))?.payload.responses).toEqual({ 'q4:1_answer': 'b' });
});

test('what another tab has stored meanwhile is kept', async () => {
  await savePendingExamSubmission(submission(1, 7));
  const other = { ...submission(1, 8), attempt_id: 8, created_at: '' };
  // This replaces the whole list, so 1:7 is gone; it would turn up again below if the store wrote
  // from memory.
  device.stored.set(key, JSON.stringify({ submissions: [other] }));
  await savePendingExamSubmission(submission(1, 9));
  expect(entries()).toEqual(['1:8', '1:9']);
});

test('a store that can’t be read is not written over', async () => {
  await savePendingExamSubmission(submission(1, 7));
  const read = device.localStorage.getItem;
  device.localStorage.getItem = () => {
    throw new Error('busy');
  };
  // A change reads the list before it writes. A failed read taken for an empty list would leave
  // only 1:8.
  await expect(savePendingExamSubmission(submission(1, 8))).rejects.toThrow();
  device.localStorage.getItem = read;
  expect(entries()).toEqual(['1:7']);
});

test('a refused one stays, and the next is found', async () => {
  await savePendingExamSubmission({ ...submission(1, 7), refusal: 'No.' });
  await savePendingExamSubmission(submission(1, 8));
  // Attempt 7 stands first in the list but is passed over for its refusal.
  expect((await findPendingExamSubmission(1))?.attempt_id).toBe(8);
  expect(await listRefusedSubmissions(1)).toMatchObject([{ attempt_id: 7 }]);
});
