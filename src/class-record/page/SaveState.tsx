import { SavingIcon } from '@/app/saving/SavingIcon';
import { useStoredSoon } from '@/app/store';
import { type Saving, saveStatus } from './saveStatus';

type Props = {
  saving: Saving;
  /** The one at hand to try again. */
  saveButton: string;
  /** Stands there before the first score. */
  idle?: string;
};

/** Says whether the typed scores have reached the server. */
export function SaveState({ saving, saveButton, idle }: Props) {
  const standing = useStoredSoon(saving.standing, (all) => all);
  const { state, text } = saveStatus(standing, saving);
  return (
    <p className={`save-state save-state--${state}`} role="status">
      {text && <SavingIcon state={state} size={16} />}
      {state === 'refused' && text.startsWith('Autosave')
        ? `${text} Use ${saveButton} to retry.`
        : text || idle}
    </p>
  );
}
