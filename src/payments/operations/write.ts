import { noteFailure, noteSuccess } from '@/app/http/lostAnswers';
import { changedText, conflictsOf, describeRequestError, fieldErrors } from '@/app/http/reply';
import { mayPass } from '@/app/http/retryable';
import type { Message } from '@/app/ui/MessageModal';
import { catchUp } from './load';
import { change, type OpenDialog, type PaymentsStore } from './store';

type Told = { title?: string; text: string; type?: 'success' | 'warning' | 'error' };

const telling = (told: Told): Message => ({ eyebrow: 'Class payments', type: 'success', ...told });

type Ending = {
  /** What the user is told; nothing when the page itself shows the change. */
  message?: Told;
  /** Told in its place when the new record can't be seen on the page, because that couldn't be read anew. */
  unseen?: string;
  /** What stands over the page afterwards; it closes otherwise. */
  dialog?: OpenDialog | null;
};

type Options = {
  /** Where a failure is told: in the open dialog, or in a message of its own under this title. */
  failureTitle?: string;
};

/** One write at a time: sends it, reads everything anew, and says how it ended. True when it succeeded. */
export async function write(
  store: PaymentsStore,
  name: string,
  send: () => Promise<Ending>,
  { failureTitle }: Options = {},
): Promise<boolean> {
  if (store.get().busy) return false;
  const opened = store.get().dialog;
  // Who has opened another dialog meanwhile goes on with that one.
  const isElsewhere = () => store.get().dialog !== opened;
  change(store, { busy: name, problem: '', refused: {} });
  try {
    const { message, unseen, dialog = null } = await send();
    noteSuccess(name);
    const isSeen = (await catchUp(store)) || !unseen || (await loadOnceMore(store));
    const told = isSeen ? message : { ...message, type: 'warning' as const, text: unseen ?? '' };
    change(store, { ...(!isElsewhere() && { dialog }), ...(told && { message: telling(told) }) });
    return true;
  } catch (failure) {
    noteFailure(name, failure);
    const text = describeRequestError(failure);
    const theirs = conflictsOf(failure);
    if (!isElsewhere()) change(store, { theirs: { ...store.get().theirs, ...theirs } });
    if (failureTitle || isElsewhere()) {
      const lines = [text, ...Object.entries(theirs).map(([name, saved]) => changedText(name, saved))];
      change(store, { message: telling({ title: failureTitle, text: lines.join(' '), type: 'error' }) });
    } else change(store, { problem: text, refused: fieldErrors(failure) });
    // Someone else may have been first: what the page still shows would be refused again.
    if (!mayPass(failure)) void catchUp(store);
    return false;
  } finally {
    change(store, { busy: null });
  }
}

async function loadOnceMore(store: PaymentsStore): Promise<boolean> {
  await new Promise((resolve) => setTimeout(resolve, 800));
  return catchUp(store);
}
