import { ShownError } from '@/app/http/reply';
import { listOfflineOperations, removeOfflineOperation } from '@/app/offline/operations';
import { replayOfflineQueue } from '@/app/offline/replay';
import type { OfflineOperation } from '@/app/offline/types';
import type { QueueCount } from '@/app/offline/useQueuedWrites';
import { classRecordPath, type ScoresWrite, scoresPath } from '../api';
import { type ScoreEntry, scoreKey } from '../scores';

/** Whose scores of which load and term. */
export type ScoresOwner = { actorId: number; load: number; term: number };

type QueuedScores = {
  /** The writes that hold them. */
  ids: string[];
  scores: ScoreEntry[];
};

/** All that stands on this device for a class record. A device that can't read its store has nothing to send either. */
async function writesOf(actorId: number, load: number): Promise<OfflineOperation[]> {
  const writes = await listOfflineOperations(actorId).catch(() => []);
  return writes.filter(({ endpoint }) => endpoint.startsWith(`${classRecordPath(load)}/`));
}

/** The scores that the server has yet to receive, oldest first. */
export async function queuedScores({ actorId, load, term }: ScoresOwner): Promise<QueuedScores> {
  const writes = (await writesOf(actorId, load)).filter(
    ({ endpoint, status, payload }) =>
      endpoint === scoresPath(load) && status === 'pending' && (payload as ScoresWrite).period === term,
  );
  return {
    ids: writes.map(({ id }) => id),
    scores: writes.flatMap(({ payload }) => (payload as ScoresWrite).scores),
  };
}

export async function dropQueuedScores(actorId: number, { ids }: QueuedScores): Promise<void> {
  for (const id of ids) await removeOfflineOperation(actorId, id);
}

/** A score counts once, in however many writes it stands: a save that takes over an earlier one delivers nothing. */
export async function countQueued({ actorId, load }: ScoresOwner): Promise<QueueCount> {
  const writes = await writesOf(actorId, load);
  const waiting = writes
    .filter(({ status }) => status === 'pending')
    .flatMap(({ id, endpoint, payload }) =>
      endpoint === scoresPath(load) ? (payload as ScoresWrite).scores.map(scoreKey) : [id],
    );
  const refused = writes.filter(({ status }) => status === 'failed').length;
  return { waiting: new Set(waiting).size, refused };
}

/** Delivers all that waits here for a class record, because a finalized term would refuse it; else it fails. */
export async function deliverQueued(actorId: number, load: number): Promise<void> {
  if ((await writesOf(actorId, load)).length === 0) return;
  await replayOfflineQueue(actorId);
  if ((await writesOf(actorId, load)).length > 0) {
    throw new ShownError(
      'Some changes of this class record have not yet reached the server. See the synchronization details in the top bar.',
    );
  }
}
