import { isNativeShell } from '@/app/config/config';
import { nowIso } from '@/app/dates/clock';
import { announce } from '@/app/events';
import { withLock } from '@/app/offline/locks';
import type { ExamSubmitPayload } from '../records';
import { deviceStore } from './deviceStore';

const storageKey = 'nimbra.exam.submissions.v1';

/** Answers that were submitted and not yet confirmed. */
export type PendingExamSubmission = {
  actor_id: number;
  attempt_id: number;
  /** As it is sent. */
  payload: ExamSubmitPayload;
  exam: { id: number; title: string };
  answered_count: number;
  question_count: number;
  created_at: string;
  /** What the server said when it refused them for good. They wait for the learner then, and don't stand in the way. */
  refusal?: string;
  /** What it said when it had them and no exams page was open to show it. */
  receipt?: string;
};

/** The attempt that the exams page takes to the server by itself, to show what comes of it. */
export const shownAttempt: { id: number | null } = { id: null };

export type PendingExamStore = { submissions: PendingExamSubmission[] };

const isOf = (actorId: number, attemptId: number) => (entry: PendingExamSubmission) =>
  Number(entry.actor_id) === Number(actorId) && Number(entry.attempt_id) === Number(attemptId);

export async function readPendingExamStore(): Promise<PendingExamStore> {
  const stored = (await deviceStore.read(storageKey)) as Partial<PendingExamStore> | null;
  const submissions = stored && Array.isArray(stored.submissions) ? stored.submissions : [];
  return { ...stored, submissions };
}

export async function writePendingExamStore(store: PendingExamStore): Promise<void> {
  await deviceStore.write(storageKey, store);
  announce('nimbra:exam-submission-changed');
}

/** Another tab may have stored one meanwhile: each change begins with what is there now. */
async function change(update: (entries: PendingExamSubmission[]) => PendingExamSubmission[]): Promise<void> {
  const run = async () => {
    const store = await readPendingExamStore();
    await writePendingExamStore({ ...store, submissions: update(store.submissions) });
  };
  // A browser does it all in one go, also while the page closes; there is no time to wait for a lock.
  return isNativeShell ? withLock(storageKey, run) : run();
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
  const isSame = isOf(saved.actor_id, saved.attempt_id);
  await change((entries) => [...entries.filter((other) => !isSame(other)), saved]);
  return saved;
}

async function submissionsOf(actorId: number): Promise<PendingExamSubmission[]> {
  const { submissions } = await readPendingExamStore();
  return submissions.filter((entry) => Number(entry.actor_id) === Number(actorId));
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
  const isSame = isOf(actor_id, attempt_id);
  return change((entries) =>
    entries.map((entry) =>
      isSame(entry) && entry.created_at === created_at ? { ...entry, ...outcome } : entry,
    ),
  );
}

export function removePendingExamSubmission(actorId: number, attemptId: number): Promise<void> {
  const isSame = isOf(actorId, attemptId);
  return change((entries) => entries.filter((entry) => !isSame(entry)));
}
