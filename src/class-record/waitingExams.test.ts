/*
 * Checks how exams kept on the device are sent later, against a test server and a test device. Two
 * learners each have one waiting, so every run for the first also shows whether the second's is
 * left alone.
 */
import { beforeEach, expect, test } from 'vitest';
import { setAuthToken } from '@/app/http/apiClient';
import { startTestServer } from '@/app/http/testServer';
import {
  findPendingExamSubmission,
  listRefusedSubmissions,
  savePendingExamSubmission,
} from './exams/session/submissionStore';
import { openTestDevice } from './exams/session/testDevice';
import { listWaitingExams, sendWaitingExams } from './waitingExams';

const receipt = { finished: true, synchronized: true, recorded: true, receipt_id: 31 };

async function handIn(actor_id: number, attempt_id: number): Promise<void> {
  const counts = { answered_count: 1, question_count: 1 };
  const responses = { 'q7:1_answer': 'x' };
  const payload = { exam_id: 3, attempt_id, responses, integrity_reason: null, ...counts };
  await savePendingExamSubmission({ actor_id, payload, exam: { id: 3, title: 'Term exam' }, ...counts });
}

let device: ReturnType<typeof openTestDevice>;
// Sending stops at once without a token, so one is set before each test.
beforeEach(async () => {
  device = openTestDevice();
  setAuthToken('token');
  await handIn(1, 7);
  await handIn(2, 8);
});

test('an exam leaves from any page once there is signal, and its receipt waits for the learner', async () => {
  const server = startTestServer(() => ({ data: { data: receipt } }));
  device.connection.onLine = false;
  // Offline, the loop ends before any request and the exam goes on waiting.
  expect(await sendWaitingExams(1)).toBe(0);
  expect(await listWaitingExams(1)).toHaveLength(1);
  device.connection.onLine = true;
  expect(await sendWaitingExams(1)).toBe(1);
  // Exactly one request went out, that of learner 1.
  expect(server.requests.map(({ data }) => JSON.parse(data ?? ''))).toMatchObject([
    { attempt_id: 7, responses: { 'q7:1_answer': 'x' } },
  ]);
  expect(await listWaitingExams(1)).toEqual([]);
  expect((await findPendingExamSubmission(1))?.receipt).toContain('#31');
  expect(await listWaitingExams(2)).toHaveLength(1);
});

// A 503 leaves the exam open for another try, so no refusal is noted. A 422 is recorded as a
// refusal, but the answers stay on the device.
test.each([
  [503, 0],
  [422, 1],
])('one that is answered with %i keeps its answers on the device', async (status, refused) => {
  startTestServer(() => ({ status, data: { message: 'No.' } }));
  expect(await sendWaitingExams(1)).toBe(0);
  expect(await listWaitingExams(1)).toMatchObject([{ payload: { responses: { 'q7:1_answer': 'x' } } }]);
  expect(await listRefusedSubmissions(1)).toHaveLength(refused);
});
