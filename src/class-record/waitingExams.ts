import { getAuthToken } from '@/app/http/apiClient';
import { deviceIsOffline } from '@/app/http/retryable';
import { forgetAnswers } from './exams/session/keptAnswers';
import { listWaitingSubmissions, noteOutcome, shownAttempt } from './exams/session/submissionStore';
import { submitExamAttempt } from './exams/session/submitExamAttempt';

export { listWaitingSubmissions as listWaitingExams } from './exams/session/submissionStore';

let running: Promise<number> | null = null;

/**
 * Takes exams that were handed in without signal to the server, whatever page is open; the exams page shows their receipts
 * later. Answers how many have arrived.
 */
export function sendWaitingExams(actorId: number): Promise<number> {
  running ??= sendAll(actorId)
    .catch(() => 0)
    .finally(() => {
      running = null;
    });
  return running;
}

async function sendAll(actorId: number): Promise<number> {
  const token = getAuthToken();
  let arrived = 0;
  for (const submission of await listWaitingSubmissions(actorId)) {
    // The next person may have signed in: nothing goes out under another name.
    if (!token || getAuthToken() !== token || deviceIsOffline()) break;
    if (submission.refusal !== undefined || submission.attempt_id === shownAttempt.id) continue;
    const outcome = await submitExamAttempt(submission, () => false);
    if (outcome.kind === 'confirmed') {
      arrived++;
      await forgetAnswers(actorId, submission.attempt_id);
    } else if (outcome.kind !== 'unconfirmed') {
      await noteOutcome(submission, { refusal: outcome.error });
    }
  }
  return arrived;
}
