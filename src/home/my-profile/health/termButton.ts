import type { HealthPermissions } from '@/health/records';
import type { TermRecord } from '@/health/termRecords';

type Rights = Pick<HealthPermissions, 'can_self_measure' | 'can_edit_scoped'>;

/** What a learner can do about the measurement of a term; a hint says why it can't be done now. */
export function termButton(
  { record, awaitsReview, hasStarted }: Pick<TermRecord, 'record' | 'awaitsReview' | 'hasStarted'>,
  { can_self_measure, can_edit_scoped }: Rights,
): { label: string; hint?: string } | null {
  if (!can_self_measure && !can_edit_scoped) return null;
  if (!record && !hasStarted) return { label: 'Not started', hint: 'This term has not started yet.' };
  const label = record ? 'Edit record' : 'Add record';
  if (can_edit_scoped) return { label };
  if (awaitsReview) return { label, hint: 'Your last measurement still waits for review.' };
  if (record?.self_edits_remaining === 0) {
    return { label, hint: 'You have used all updates. Ask the school nurse to change it.' };
  }
  return { label };
}
