import type { SavingState } from '@/app/saving/waitingEdits';
import type { SavedScores } from './recordCopy';

/** How the typed scores stand; `lastSave` is absent as long as there was none. */
export function saveStatusText(state: SavingState, byHand: boolean, lastSave?: 'sent' | 'queued'): string {
  if (state === 'waiting') return 'Waiting to autosave…';
  if (state === 'saving') return byHand ? 'Saving…' : 'Autosaving…';
  if (state === 'failed') return 'Autosave did not finish. Use Save item scores to retry.';
  if (!lastSave) return '';
  if (lastSave === 'queued') return 'Saved offline; synchronization is queued.';
  return byHand ? 'Saved.' : 'Saved automatically.';
}

export function savedMessage({ queued, message }: SavedScores): string {
  if (queued) return 'Scores encrypted on this device and queued for synchronization.';
  return message ?? 'Scores saved and grades recalculated.';
}
