/*
 * Decides by a chain of early returns, so the order of the checks matters: the first that fits
 * settles the label, the hint and whether the button opens.
 */
import type { HealthPermissions } from './records';
import type { TermRecord } from './termRecords';

type Rights = Pick<HealthPermissions, 'can_self_measure' | 'can_edit_scoped'>;

/** What the viewer can do about the measurement of a term; the hint says what is special about it now. */
export function termButton(
  { record, awaitsReview, hasStarted }: Pick<TermRecord, 'record' | 'awaitsReview' | 'hasStarted'>,
  { can_self_measure, can_edit_scoped }: Rights,
): { label: string; hint?: string; opens: boolean } | null {
  if (!can_self_measure && !can_edit_scoped) return null;
  const early = hasStarted ? undefined : 'This term has not started yet.';
  // Only a missing record is held back by the start of the term; one that exists stays open to
  // change.
  if (!record && early) return { label: 'Not started', hint: early, opens: false };
  const label = record ? 'Edit record' : 'Add record';
  if (!can_edit_scoped && awaitsReview) {
    return { label, hint: 'Your last measurement still waits for review.', opens: false };
  }
  // Without a record the left side is undefined, which is not 0, so a first measurement is not
  // blocked.
  if (!can_edit_scoped && record?.self_edits_remaining === 0) {
    return { label, hint: 'You have used all updates. Ask the school nurse to change it.', opens: false };
  }
  return { label, hint: early, opens: true };
}
