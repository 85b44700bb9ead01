import type { ComponentWeights, GradeItemDraft } from '../api';
import { sortLearnersMaleFirst } from '../learnerOrder';
import type { ClassRecord, ClassRecordLearner } from '../types';

export function totalsHundred(weights: ComponentWeights): boolean {
  const total = Object.values(weights).reduce((sum, weight) => sum + weight, 0);
  return Math.abs(total - 100) <= 0.001;
}

export function itemSavedMessage(draft: GradeItemDraft, changed: boolean, queued: boolean): string {
  if (queued) return 'Assessment item encrypted on this device and queued for synchronization.';
  if (!changed) return 'Assessment item added.';
  const inGroups = draft.component === 'performance_task' && draft.assignment_mode !== 'individual';
  return inGroups
    ? `Groups and members updated for “${draft.title}” only. Other performance activities were not changed.`
    : 'Assessment item updated.';
}

export function findLearners({ students }: ClassRecord, search: string): ClassRecordLearner[] {
  const wanted = search.trim().toLowerCase();
  return sortLearnersMaleFirst(
    students.filter(({ name, lrn }) => `${name} ${lrn ?? ''}`.toLowerCase().includes(wanted)),
  );
}
