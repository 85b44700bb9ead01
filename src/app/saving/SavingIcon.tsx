import { Check, CloudOff, type LucideIcon, PencilLine, TriangleAlert } from 'lucide-react';
import { Spinner } from '@/app/ui/Spinner';
import type { SavingState } from './waitingEdits';

/** Where a page's edits are: `queued` wait on the device for a connection, `refused` were sent from there in vain. */
export type EditsState = SavingState | 'queued' | 'refused';

const icons: Partial<Record<EditsState, LucideIcon>> = {
  waiting: PencilLine,
  saved: Check,
  queued: CloudOff,
  failed: TriangleAlert,
  refused: TriangleAlert,
};

export function SavingIcon({ state, size }: { state: EditsState; size: number }) {
  const Icon = icons[state];
  return Icon ? <Icon size={size} aria-hidden /> : <Spinner size={size} />;
}
