import { offlineStoreAvailable, workspaceStore } from '@/app/offline/workspaceStore';
import type { ExamResponses } from '../records';
import { deviceStore } from './deviceStore';

/** What the workspace says is kept is on the disk; the browser's plain store may take a minute, and a battery won't. */
const store = offlineStoreAvailable
  ? { read: workspaceStore.get, write: workspaceStore.set, remove: workspaceStore.remove }
  : deviceStore;

/** Where a learner stands in an attempt that is not submitted, for the day on which the phone dies. */
export type KeptAnswers = {
  answers: ExamResponses;
  /** The shown page of a sequential examination, and the question on it. */
  page: number;
  position: number;
};

const nameOf = (actorId: number, attemptId: number) => `nimbra.exam.answers.v1:${actorId}:${attemptId}`;

/**
 * Browsers lose the store's connection now and then, and the next try opens a new one: empty fields must not be written
 * over answers that are there. A store that stays shut has nothing to add to what the server knows.
 */
export async function readKeptAnswers(actorId: number, attemptId: number): Promise<KeptAnswers | null> {
  const read = () => store.read(nameOf(actorId, attemptId));
  const kept = await read()
    .catch(read)
    .catch(() => null);
  return kept && typeof kept === 'object' && 'answers' in kept ? (kept as KeptAnswers) : null;
}

export const keepAnswers = (actorId: number, attemptId: number, kept: KeptAnswers): Promise<void> =>
  store.write(nameOf(actorId, attemptId), kept);

export const forgetAnswers = (actorId: number, attemptId: number): Promise<void> =>
  store.remove(nameOf(actorId, attemptId)).catch(() => undefined);

/** Writes one after the other, and of several that wait only the newest. `settled` tells whether the newest is kept. */
export function createAnswerKeeper(actorId: number, attemptId: number) {
  let newest: KeptAnswers | null = null;
  let writing: Promise<boolean> = Promise.resolve(true);
  return {
    keep(answers: KeptAnswers): void {
      const isWaiting = newest !== null;
      newest = answers;
      if (isWaiting) return;
      const write = () => {
        const kept = newest ?? answers;
        newest = null;
        return keepAnswers(actorId, attemptId, kept).then(
          () => true,
          () => false,
        );
      };
      writing = writing.then(write);
    },
    settled: (): Promise<boolean> => writing,
  };
}
