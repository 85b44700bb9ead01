import { nowIso } from '@/app/dates/clock';
import { announce } from '@/app/events';
import type { ExamSubmitPayload } from '../records';
import { changeSubmission, listSubmissions } from './submissionCopies';

/** Answers that were submitted and not yet confirmed. */
export type PendingExamSubmission = {
  actor_id: number;
  attempt_id: number;
  /** As it is sent. */
  payload: ExamSubmitPayload;
  exam: { id: number; title: string };
  answered_count: number;
  question_count: number;
  /** The answers as people read them, should the server refuse them. */
  in_words?: string[];
  created_at: string;
  /** What the server said when it refused them for good. They wait for the learner then, and don't stand in the way. */
  refusal?: string;
  /** What it said when it had them and no exams page was open to show it. */
  receipt?: string;
};

/** The attempt that the exams page takes to the server by itself, to show what comes of it. */
export const shownAttempt: { id: number | null } = { id: null };

async function change(...submission: Parameters<typeof changeSubmission>): Promise<void> {
  await changeSubmission(...submission);
  announce('nimbra:exam-submission-changed');
}

/** Stores a submission in place of an earlier one of the same attempt. */
export async function savePendingExamSubmission(
  entry: Omit<PendingExamSubmission, 'attempt_id' | 'created_at'> & { created_at?: string },
): Promise<PendingExamSubmission> {
  const saved = {
    ...entry,
    actor_id: Number(entry.actor_id),
    attempt_id: Number(entry.payload.attempt_id),
    created_at: entry.created_at ?? nowIso(),
  };
  await change(saved.actor_id, saved.attempt_id, () => saved);
  return saved;
}

async function submissionsOf(actorId: number): Promise<PendingExamSubmission[]> {
  return (await listSubmissions()).filter((entry) => Number(entry.actor_id) === Number(actorId));
}

/** The user's first submission that can still be confirmed. */
export async function findPendingExamSubmission(actorId: number): Promise<PendingExamSubmission | undefined> {
  return (await submissionsOf(actorId)).find(({ refusal }) => refusal === undefined);
}

export async function listRefusedSubmissions(actorId: number): Promise<PendingExamSubmission[]> {
  return (await submissionsOf(actorId)).filter(({ refusal }) => refusal !== undefined);
}

/** All that the server doesn't have, also what it has refused. */
export async function listWaitingSubmissions(actorId: number): Promise<PendingExamSubmission[]> {
  return (await submissionsOf(actorId)).filter(({ receipt }) => receipt === undefined);
}

/** Notes what became of a submission, unless it is gone or the learner has handed in the attempt anew meanwhile. */
export function noteOutcome(
  { actor_id, attempt_id, created_at }: PendingExamSubmission,
  outcome: Partial<PendingExamSubmission>,
): Promise<void> {
  return change(actor_id, attempt_id, (stored) =>
    stored?.created_at === created_at ? { ...stored, ...outcome } : stored,
  );
}

export const removePendingExamSubmission = (actorId: number, attemptId: number): Promise<void> =>
  change(actorId, attemptId, () => undefined);
