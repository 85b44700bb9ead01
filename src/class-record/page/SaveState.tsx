import { Check, CloudOff, type LucideIcon, PencilLine, TriangleAlert } from 'lucide-react';
import { Spinner } from '@/app/ui/Spinner';
import type { Saving } from './saveStatus';

const icons: Partial<Record<Saving['state'], LucideIcon>> = {
  waiting: PencilLine,
  saved: Check,
  queued: CloudOff,
  failed: TriangleAlert,
  refused: TriangleAlert,
};

/** Says beside the scores whether they have reached the server. `saveButton` is the one at hand to try again. */
export function SaveState({ saving, saveButton }: { saving: Saving; saveButton: string }) {
  const { state, text } = saving;
  const Icon = icons[state];
  return (
    <p className={`save-state save-state--${state}`} role="status">
      {text && (Icon ? <Icon size={16} aria-hidden /> : <Spinner size={16} />)}
      {state === 'failed' ? `${text} Use ${saveButton} to retry.` : text}
    </p>
  );
}
