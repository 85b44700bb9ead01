import type { EditsState } from '@/app/saving/SavingIcon';
import type { SavingState } from '@/app/saving/waitingEdits';

/** Where the marks of the roster are. */
export type SaveStatus = { state: EditsState; label: string; text: string };

type Standing = {
  state: SavingState;
  /** Why the last sending failed. */
  error: string;
  /** Writes for this period that wait on the device, and those that the server has refused. */
  queued: number;
  refused: number;
};

const refusedText =
  'The server refused marks that waited on this device. See the synchronization details in the top bar.';

/** What the page has last said; `isRefusal` when it tells why something was not done. */
export type Message = { text: string; isRefusal: boolean };

/** Only marks that could not be saved are more urgent than the message. */
export function saveStatus(
  { state, error, queued, refused }: Standing,
  { text, isRefusal }: Message,
): SaveStatus {
  if (state === 'failed') return { state, label: 'Not saved', text: error };
  if (state === 'saving') return { state, label: 'Saving…', text };
  if (state === 'waiting') return { state, label: 'Not saved yet', text };
  if (isRefusal) return { state: 'refused', label: 'Not applied', text };
  if (refused > 0) return { state: 'refused', label: 'Not accepted', text: refusedText };
  if (queued > 0) return { state: 'queued', label: 'Saved on this device', text };
  return { state, label: 'Saved', text };
}
