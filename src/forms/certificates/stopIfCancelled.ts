import { ShownError } from '@/app/http/reply';

/** Ends a download that the user no longer wants. */
export function stopIfCancelled(cancelled: (() => boolean) | undefined): void {
  if (!cancelled?.()) return;
  throw new ShownError('Download cancelled. Any certificates already issued remain in the register.');
}
