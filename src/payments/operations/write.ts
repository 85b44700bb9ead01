import { describeRequestError } from '@/app/http/reply';
import type { Message } from '@/app/ui/MessageModal';
import { loadPayments } from './load';
import { change, type OpenDialog, type PaymentsStore } from './store';

type Told = { title: string; text: string; type?: 'success' | 'warning' | 'error' };

const telling = (told: Told): Message => ({ eyebrow: 'Class payments', type: 'success', ...told });

type Ending = {
  /** What the user is told; nothing when the page itself shows the change. */
  message?: Told;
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
  change(store, { busy: name, problem: '' });
  try {
    const { message, dialog = null } = await send();
    await loadPayments(store);
    change(store, { dialog, ...(message && { message: telling(message) }) });
    return true;
  } catch (failure) {
    const text = describeRequestError(failure);
    if (failureTitle) change(store, { message: telling({ title: failureTitle, text, type: 'error' }) });
    else change(store, { problem: text });
    return false;
  } finally {
    change(store, { busy: null });
  }
}
