import { isNativeShell } from '@/app/config/config';

/** The Android shell has one page, so there a queue within the page does what the browser's locks do for all tabs. */
const tabLocks = isNativeShell ? undefined : globalThis.navigator?.locks;

const tails = new Map<string, Promise<unknown>>();

/** Runs one task at a time under each name. A task must not ask for its own lock again. */
export function withLock<T>(name: string, task: () => Promise<T>): Promise<T> {
  if (tabLocks) return tabLocks.request(name, task) as Promise<T>;
  const run = (tails.get(name) ?? Promise.resolve()).then(task);
  tails.set(
    name,
    run.catch(() => undefined),
  );
  return run;
}

/** Answers null at once while another tab holds the lock. */
export function withFreeLock<T>(name: string, task: () => Promise<T>): Promise<T | null> {
  if (!tabLocks) return task();
  return tabLocks.request(name, { ifAvailable: true }, (lock) => lock && task()) as Promise<T | null>;
}

/** Tells all tabs that something is in use here. Returns the function that ends it; so does the end of the page. */
export function showInUse(name: string): () => void {
  let end = () => {};
  const ended = new Promise<void>((resolve) => {
    end = resolve;
  });
  tabLocks?.request(name, { mode: 'shared' }, () => ended).catch(() => undefined);
  return end;
}

/** What any tab has in use. */
export async function namesInUse(): Promise<Set<string | undefined>> {
  const locks = await tabLocks?.query().catch(() => null);
  return new Set(locks?.held?.map(({ name }) => name));
}
