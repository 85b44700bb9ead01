import type { QueueCount } from '@/app/offline/useQueuedWrites';
import type { EditsState } from '@/app/saving/SavingIcon';
import type { SavingState } from '@/app/saving/waitingEdits';

/** How the typed scores stand; the text is empty before the first one. */
export type Saving = { state: EditsState; text: string };

type Standing = QueueCount & {
  state: SavingState;
  /** Why the last save failed. */
  error: string;
  /** What came of the last save since the record was opened, if it has reached the server. */
  message: string;
  byHand: boolean;
};

export function saveStatus({ state, error, message, byHand, waiting, refused }: Standing): Saving {
  if (state === 'waiting') return { state, text: 'Waiting to autosave…' };
  if (state === 'saving') return { state, text: byHand ? 'Saving…' : 'Autosaving…' };
  if (state === 'failed') return { state, text: `Autosave did not finish. ${error}` };
  if (refused > 0) {
    const text = 'The server refused changes that waited on this device. See the synchronization details.';
    return { state: 'refused', text };
  }
  if (waiting > 0) {
    const text = byHand
      ? 'Scores encrypted on this device and queued for synchronization.'
      : 'Saved offline; synchronization is queued.';
    return { state: 'queued', text };
  }
  if (!message) return { state, text: '' };
  return { state, text: byHand ? message : 'Saved automatically.' };
}
