import type { EditsState, Standing } from '@/app/saving/placeEdits';
import type { Store } from '@/app/store';
import type { ScoreEntry } from '../scores';
import type { GradeItem } from '../types';

/** What the page knows of the typed scores; where they are right now, `standing` tells who shows it. */
export type Saving = {
  standing: Store<Standing>;
  /** What came of the last save since the record was opened. */
  message: string;
  /** The titles of items that were deleted while scores were typed into them. */
  deleted: readonly string[];
  /** Whether the user has asked for it. */
  isByHand: () => boolean;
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

/** The text is empty before the first score. */
export function saveStatus(
  { state, error }: Standing,
  { message, deleted, isByHand }: Omit<Saving, 'standing'>,
): { state: EditsState; text: string } {
  const byHand = isByHand();
  const texts: Record<EditsState, string> = {
    waiting: 'Waiting to autosave…',
    saving: byHand ? 'Saving…' : 'Autosaving…',
    refused: `Autosave did not finish. ${error}`,
    unkept: 'Not kept on this device. Keep this page open until your scores are saved.',
    queued: byHand
      ? 'Scores encrypted on this device and queued for synchronization.'
      : 'Saved offline; synchronization is queued.',
    saved: message && (byHand ? message : 'Saved automatically.'),
  };
  if (state !== 'saved' || deleted.length === 0) return { state, text: texts[state] };
  const items = deleted.map((title) => `“${title}”`).join(', ');
  return {
    state: 'refused',
    text: `Deleted meanwhile, with the scores that you typed into it: ${items}.`,
  };
}
