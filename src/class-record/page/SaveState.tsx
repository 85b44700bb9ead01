import { SavingIcon } from '@/app/saving/SavingIcon';
import { useStoredSoon } from '@/app/store';
import { type Saving, saveStatus } from './saveStatus';

type Props = {
  saving: Saving;
  /** The one at hand to try again, if there is one. */
  saveButton?: string | undefined;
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
        ? `${text} ${saveButton ? `Use ${saveButton} to retry.` : 'See the synchronization details in the top bar.'}`
        : text || idle}
    </p>
  );
}
