import type { EditsState, Standing } from '@/app/saving/placeEdits';
import { type Store, useStoredSoon } from '@/app/store';

/** Where the marks of the roster are. */
export type SaveStatus = { state: EditsState; label: string; text: string };

/** They come with nearly every mark, and say no more than the label beside them. */
export const routineTexts = {
  saving: 'Autosaving attendance…',
  saved: 'Attendance autosaved.',
  savedByHand: 'Scheduled-period attendance saved.',
  queued: 'Attendance encrypted on this device and queued for synchronization.',
};

export const repeatsLabel = (text: string): boolean =>
  Object.values(routineTexts).includes(text) || text.endsWith('; autosave pending.');

/** Whether a message may give way when the marks are saved by themselves; one that tells more stays to be read. */
export const isOverOnceSaved = ({ text, isRefusal }: Message): boolean =>
  !isRefusal && (text === '' || repeatsLabel(text));

/** What the page has last said; `isRefusal` when it tells why something was not done. */
export type Message = { text: string; isRefusal: boolean };

/** What tells how the marks stand: only who shows it is drawn anew with each of them. */
export type Saving = {
  standing: Store<Standing>;
  message: Store<Message>;
  /** Whether the user has asked for it. */
  isByHand: () => boolean;
  /** A day pattern is on its way, or the position for what the user saves by hand. */
  isPreparing: boolean;
};

export const useIsSaving = ({ standing, isPreparing }: Saving): boolean =>
  useStoredSoon(standing, ({ state }) => state === 'saving') || isPreparing;

/** `isSaved` also beside a refusal, if what was refused is no longer here. */
export function useSaveStatus(saving: Saving): SaveStatus & { isSaved: boolean } {
  const standing = useStoredSoon(saving.standing, (all) => all);
  const message = useStoredSoon(saving.message, (all) => all);
  const { state } = saving.isPreparing ? ({ state: 'saving' } as const) : standing;
  const status = saveStatus({ ...standing, state, byHand: saving.isByHand() }, message);
  return { ...status, isSaved: state === 'saved' };
}

/** Only what was refused is more urgent than the state of the marks. */
function saveStatus(
  { state, error, byHand }: Standing & { byHand: boolean },
  { text, isRefusal }: Message,
): SaveStatus {
  if (state === 'refused') return { state, label: 'Not accepted', text: isRefusal ? text : error };
  if (state === 'unkept') {
    const warning = 'Not kept on this device. Keep this page open until the marks are saved.';
    return { state, label: 'Not kept', text: warning };
  }
  if (isRefusal) {
    return { state: 'refused', label: state === 'saved' ? 'Not applied' : 'Not saved yet', text };
  }
  if (state === 'saving') return { state, label: 'Saving…', text: byHand ? '' : routineTexts.saving };
  if (state === 'waiting') return { state, label: 'Not saved yet', text };
  if (state === 'saved') return { state, label: 'Saved', text };
  return { state, label: 'Saved on this device', text: routineTexts.queued };
}
