import type { QueueCount } from '@/app/offline/useQueuedWrites';
import type { EditsState } from '@/app/saving/SavingIcon';
import type { SavingState } from '@/app/saving/waitingEdits';
import type { SavedScores } from './recordCopy';

/** How the typed scores stand; the text is empty before the first one. */
export type Saving = { state: EditsState; text: string };

type Standing = QueueCount & {
  state: SavingState;
  byHand: boolean;
  /** The last save since the record was opened has reached the server. */
  savedHere: boolean;
};

export function saveStatus({ state, byHand, savedHere, waiting, refused }: Standing): Saving {
  if (state === 'waiting') return { state, text: 'Waiting to autosave…' };
  if (state === 'saving') return { state, text: byHand ? 'Saving…' : 'Autosaving…' };
  if (state === 'failed') return { state, text: 'Autosave did not finish.' };
  if (refused > 0) {
    const text = 'The server refused changes that waited on this device. See the synchronization details.';
    return { state: 'refused', text };
  }
  if (waiting > 0) return { state: 'queued', text: 'Saved offline; synchronization is queued.' };
  if (!savedHere) return { state, text: '' };
  return { state, text: byHand ? 'Saved.' : 'Saved automatically.' };
}

export function savedMessage({ queued, message }: SavedScores): string {
  if (queued) return 'Scores encrypted on this device and queued for synchronization.';
  return message ?? 'Scores saved and grades recalculated.';
}
