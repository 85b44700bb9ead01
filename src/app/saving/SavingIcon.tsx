/*
 * Draws the icon for a state of edits; a state without an entry in the map gets the spinner
 * instead, at the same size.
 */
import { Check, CloudOff, type LucideIcon, PencilLine, TriangleAlert } from 'lucide-react';
import { Spinner } from '@/app/ui/Spinner';
import type { EditsState } from './placeEdits';

const icons: Partial<Record<EditsState, LucideIcon>> = {
  waiting: PencilLine,
  saved: Check,
  queued: CloudOff,
  unkept: TriangleAlert,
  refused: TriangleAlert,
};

export function SavingIcon({ state, size }: { state: EditsState; size: number }) {
  const Icon = icons[state];
  return Icon ? <Icon size={size} aria-hidden /> : <Spinner size={size} />;
}
