import { Check, CloudOff, type LucideIcon, PencilLine, TriangleAlert } from 'lucide-react';
import { Spinner } from '@/app/ui/Spinner';
import type { ClassRecordPageState } from './useClassRecord';

const icons: Partial<Record<string, LucideIcon>> = {
  waiting: PencilLine,
  saved: Check,
  queued: CloudOff,
  failed: TriangleAlert,
};

/** Says beside the scores whether they have reached the server. */
export function SaveState({ saving }: Pick<ClassRecordPageState, 'saving'>) {
  const { state, text } = saving;
  const Icon = icons[state];
  return (
    <p className={`save-state save-state--${state}`} role="status">
      {text && (Icon ? <Icon size={16} aria-hidden /> : <Spinner size={16} />)}
      {text}
    </p>
  );
}
