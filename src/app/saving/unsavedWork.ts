import type { SavingState } from './waitingEdits';

/** An open page that holds unsent edits. */
type Owner = {
  /** Sends them; if that fails, the user decides whether to go on without them. False means: stay. */
  settle: () => Promise<boolean>;
  /** Sends them or keeps them on the device, without a question. */
  flush: () => Promise<boolean>;
  /** How its edits stand now. It calls `unsavedWorkChanged` when that changes. */
  state?: () => SavingState;
};

const owners = new Set<Owner>();
const watchers = new Set<() => void>();

export function unsavedWorkChanged(): void {
  for (const watcher of watchers) watcher();
}

/** Returns the unsubscribe function. */
export function watchUnsavedWork(watcher: () => void): () => void {
  watchers.add(watcher);
  return () => void watchers.delete(watcher);
}

/** How the edits of all open pages stand: `failed` when some could not be sent. */
export function stateOfUnsavedWork(): 'saved' | 'saving' | 'failed' {
  const states = [...owners].map(({ state }) => state?.() ?? 'saved');
  if (states.includes('failed')) return 'failed';
  return states.every((state) => state === 'saved') ? 'saved' : 'saving';
}

/** For a user who leaves edits behind that could not be sent. */
export const discardQuestion = {
  title: 'Changes could not be saved',
  text: 'Your last changes have not reached the server. Continue without them?',
  confirmLabel: 'Discard changes',
  danger: true,
};

/** Returns the function that withdraws the page. */
export function offerUnsavedWork(owner: Owner): () => void {
  owners.add(owner);
  return () => {
    owners.delete(owner);
    unsavedWorkChanged();
  };
}

/**
 * Sends what open pages hold before the user signs out, changes school or year, or the page starts anew. False means
 * that something could not be sent and the user chose to stay.
 */
export async function settleUnsavedWork(): Promise<boolean> {
  for (const { settle } of owners) if (!(await settle())) return false;
  return true;
}

/** For a session that the server has ended: its pages go, but what was typed waits until the user is back. */
export async function keepUnsavedWork(): Promise<void> {
  for (const { flush } of owners) await flush();
}
