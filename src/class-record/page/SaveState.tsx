import { SavingIcon } from '@/app/saving/SavingIcon';
import { useStoredSoon } from '@/app/store';
import { type Saving, saveStatus } from './saveStatus';

/** Says whether the typed scores have reached the server. `saveButton` is the one at hand to try again. */
export function SaveState({ saving, saveButton }: { saving: Saving; saveButton: string }) {
  const standing = useStoredSoon(saving.standing, (all) => all);
  const { state, text } = saveStatus(standing, saving);
  return (
    <p className={`save-state save-state--${state}`} role="status">
      {text && <SavingIcon state={state} size={16} />}
      {state === 'refused' && text.startsWith('Autosave') ? `${text} Use ${saveButton} to retry.` : text}
    </p>
  );
}
