import { describeRequestError } from '@/app/http/reply';
import { deviceIsOffline, isRetryableError } from '@/app/http/retryable';
import { RequestError } from '@/app/http/send';
import { sendSubmission } from '../api';
import type { SubmissionReceipt } from '../records';
import { noteOutcome, type PendingExamSubmission, removePendingExamSubmission } from './submissionStore';

export type SubmissionOutcome =
  | { kind: 'confirmed'; message: string }
  /** The attempt is still open: the learner goes on with it. */
  | { kind: 'reopened'; error: string }
  /** The server will never take these answers. */
  | { kind: 'refused'; error: string }
  | { kind: 'unconfirmed'; message: string; error: string };

const tries = 3;
const notAccepted = 'The Quillet server did not accept this submission.';

const reopenings = [
  {
    said: /monitor is still initializing/i,
    error:
      'The exam monitor ignored a startup event. Your attempt is still open and no answers were submitted.',
  },
  {
    said: /still has unanswered pages|continue through every page/i,
    error: 'This exam is still in progress. Continue through every exam page before submitting.',
  },
];

const replyOf = (failure: unknown) => (failure instanceof RequestError ? failure.response : undefined);

function reopening(failure: unknown): string | undefined {
  const reply = replyOf(failure);
  const text = (reply?.data as { message?: string } | null)?.message ?? '';
  return reply?.status === 409 ? reopenings.find(({ said }) => said.test(text))?.error : undefined;
}

/** Whether the same answers may still be taken. A session that has ended is renewed by the next sign-in. */
function mayBeTaken(failure: unknown): boolean {
  const status = replyOf(failure)?.status;
  return status === undefined || status === 401 || status >= 500 || isRetryableError(failure);
}

function receiptText(said: string | undefined, { score, max_score, receipt_id }: Partial<SubmissionReceipt>) {
  const scored = score === undefined || score === null ? '' : ` Score synchronized: ${score} / ${max_score}.`;
  return `${said || 'Your exam was submitted successfully.'}${scored} Recording receipt #${receipt_id}.`;
}

/** One try. It counts only with a receipt, and once the device has noted it. */
async function submitOnce(submission: PendingExamSubmission, isShown: () => boolean): Promise<string> {
  const { message, receipt } = await sendSubmission(submission.payload);
  const isRecorded = receipt.finished === true && receipt.synchronized === true && receipt.recorded === true;
  if (!isRecorded || !receipt.receipt_id) throw new Error('No receipt came back.');
  const text = receiptText(message, receipt);
  if (isShown()) await removePendingExamSubmission(submission.actor_id, submission.attempt_id);
  // The answers themselves have no business on a shared device any more.
  else {
    const payload = { ...submission.payload, responses: {} };
    await noteOutcome(submission, { receipt: text, payload, in_words: [] });
  }
  return text;
}

/** What the learner is told while nothing is confirmed. */
export function unconfirmedNews(failure?: unknown): { message: string; error: string } {
  if (deviceIsOffline()) {
    return {
      message:
        'Connect to the internet to synchronize your exam answers and score to the Quillet server. Tavrel will retry automatically when the connection returns.',
      error: 'This device is offline. Do not clear app data or sign out until synchronization is confirmed.',
    };
  }
  return {
    message: replyOf(failure)
      ? 'Your device is connected, but the Quillet server has not confirmed synchronization yet. Keep this screen open and try again.'
      : 'Your device reports an internet connection, but Tavrel could not reach the exam service. Keep this screen open and retry synchronization.',
    error: describeRequestError(
      failure,
      'The Quillet server has not confirmed the score yet. Keep this screen open and try again.',
    ),
  };
}

/**
 * Sends a stored submission: up to three times while a page shows it, else once. It stays stored unless the attempt is
 * confirmed or still open.
 */
export async function submitExamAttempt(
  submission: PendingExamSubmission,
  isShown: () => boolean,
): Promise<SubmissionOutcome> {
  let failure: unknown;
  for (let left = tries; left === tries || (left > 0 && isShown()); left--) {
    try {
      return { kind: 'confirmed', message: await submitOnce(submission, isShown) };
    } catch (reason) {
      failure = reason;
      const error = reopening(failure);
      if (error) return { kind: 'reopened', error };
      if (!mayBeTaken(failure)) return { kind: 'refused', error: describeRequestError(failure, notAccepted) };
      if (replyOf(failure)?.status === 401) break;
    }
  }
  return { kind: 'unconfirmed', ...unconfirmedNews(failure) };
}
