import type { QueueCount } from '@/app/offline/useQueuedWrites';
import type { EditsState } from '@/app/saving/SavingIcon';
import type { SavingState } from '@/app/saving/waitingEdits';
import type { ScoreEntry } from '../scores';
import type { GradeItem } from '../types';

/** How the typed scores stand; the text is empty before the first one. */
export type Saving = { state: EditsState; text: string };

type Standing = QueueCount & {
  state: SavingState;
  /** Why the last save failed. */
  error: string;
  /** What came of the last save since the record was opened, if it has reached the server. */
  message: string;
  /** The titles of items that were deleted while scores were typed into them. */
  deleted: readonly string[];
  byHand: boolean;
};

/** Of the items into which scores were typed, those that the record lacks by now. */
export function deletedItems(
  before: readonly GradeItem[],
  now: readonly GradeItem[],
  typed: Iterable<ScoreEntry>,
): string[] {
  const kept = new Set(now.map(({ id }) => id));
  const lost = new Set([...typed].map((entry) => entry.grade_item_id).filter((item) => !kept.has(item)));
  return before.filter(({ id }) => lost.has(id)).map(({ title }) => title);
}

export function saveStatus(standing: Standing): Saving {
  const { state, error, message, deleted, byHand, waiting, refused } = standing;
  if (state === 'waiting') return { state, text: 'Waiting to autosave…' };
  if (state === 'saving') return { state, text: byHand ? 'Saving…' : 'Autosaving…' };
  if (state === 'failed') return { state, text: `Autosave did not finish. ${error}` };
  if (deleted.length > 0) {
    const items = deleted.map((title) => `“${title}”`).join(', ');
    return { state: 'refused', text: `Deleted meanwhile, with the scores that you typed into it: ${items}.` };
  }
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
