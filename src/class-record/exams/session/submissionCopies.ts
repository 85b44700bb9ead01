import { isNativeShell } from '@/app/config/config';
import { browserStoreAvailable, browserWorkspaceStore } from '@/app/offline/browserStore';
import { withLock } from '@/app/offline/locks';
import { withTimeout } from '@/app/push/withTimeout';
import { deviceStore } from './deviceStore';
import type { PendingExamSubmission } from './submissionStore';

/** Answers what is to stand there from now on; without an answer, nothing. */
type Update = (stored: PendingExamSubmission | undefined) => PendingExamSubmission | undefined;

/** One place on the device where submissions stand. */
type Copies = {
  list(): Promise<PendingExamSubmission[]>;
  change(actorId: number, attemptId: number, update: Update): Promise<void>;
};

const listName = 'nimbra.exam.submissions.v1';

async function readList(): Promise<PendingExamSubmission[]> {
  const stored = (await deviceStore.read(listName)) as { submissions?: unknown } | null;
  return Array.isArray(stored?.submissions) ? stored.submissions : [];
}

const listed: Copies = {
  list: readList,
  change(actorId, attemptId, update) {
    const run = async () => {
      // Another tab may have stored one meanwhile: each change begins with what is there now.
      const entries = await readList();
      const stored = entries.find(
        (entry) => Number(entry.actor_id) === actorId && Number(entry.attempt_id) === attemptId,
      );
      const next = update(stored);
      if (next === stored) return;
      const others = entries.filter((entry) => entry !== stored);
      await deviceStore.write(listName, { submissions: next ? [...others, next] : others });
    };
    // A browser does it all in one go, also while the page closes; there is no time to wait for a lock.
    return isNativeShell ? withLock(listName, run) : run();
  },
};

const prefix = 'nimbra.exam.submission.v1:';

/** Browsers lose the store's connection now and then, and the next try opens a new one. */
const insist = <T>(act: () => Promise<T>, patience?: number) =>
  withTimeout(act().catch(act), 'The device is busy.', patience);

/** What stands here is on the disk; the list may take a minute to get there, and a battery won't wait. */
const onDisk: Copies = {
  // Whoever signs out is told what waits, and the list alone nearly always knows.
  list: () => insist(() => browserWorkspaceStore.list(prefix) as Promise<PendingExamSubmission[]>, 2_000),
  change(actorId, attemptId, update) {
    const name = `${prefix}${actorId}:${attemptId}`;
    const run = async () => {
      const stored = ((await browserWorkspaceStore.get(name)) ?? undefined) as
        | PendingExamSubmission
        | undefined;
      const next = update(stored);
      if (next === stored) return;
      await (next ? browserWorkspaceStore.set(name, next) : browserWorkspaceStore.remove(name));
    };
    return insist(() => withLock(name, run));
  },
};

/** The list comes first: a page that is closing gets no further. */
const places = isNativeShell || !browserStoreAvailable ? [listed] : [listed, onDisk];

/** One that works is enough. */
async function inAll<T>(act: (place: Copies) => Promise<T>): Promise<T[]> {
  const outcomes = await Promise.allSettled(places.map(act));
  const done = outcomes.filter((outcome) => outcome.status === 'fulfilled');
  if (done.length === 0) throw outcomes.find((outcome) => outcome.status === 'rejected')?.reason;
  return done.map(({ value }) => value);
}

export async function changeSubmission(actorId: number, attemptId: number, update: Update): Promise<void> {
  await inAll((place) => place.change(Number(actorId), Number(attemptId), update));
}

/** What the page or the phone didn't live to write in both places: the newer one of a submission counts. */
function isNewer(a: PendingExamSubmission, b: PendingExamSubmission): boolean {
  const isAnswered = ({ receipt, refusal }: PendingExamSubmission) => (receipt ?? refusal) !== undefined;
  return a.created_at === b.created_at ? isAnswered(a) && !isAnswered(b) : a.created_at > b.created_at;
}

export async function listSubmissions(): Promise<PendingExamSubmission[]> {
  const newest = new Map<string, PendingExamSubmission>();
  for (const entry of (await inAll((place) => place.list())).flat()) {
    const name = `${entry.actor_id}:${entry.attempt_id}`;
    const known = newest.get(name);
    if (!known || isNewer(entry, known)) newest.set(name, entry);
  }
  return [...newest.values()];
}
