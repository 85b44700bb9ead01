import { sortLearnersMaleFirst } from '@/papers/learnerOrder';
import type { ComponentWeights } from '../api';
import type { ClassRecord, ClassRecordLearner } from '../types';

export function totalsHundred(weights: ComponentWeights): boolean {
  const total = Object.values(weights).reduce((sum, weight) => sum + weight, 0);
  return Math.abs(total - 100) <= 0.001;
}

export function findLearners({ students }: ClassRecord, search: string): ClassRecordLearner[] {
  const wanted = search.trim().toLowerCase();
  return sortLearnersMaleFirst(
    students.filter(({ name, lrn }) => `${name} ${lrn ?? ''}`.toLowerCase().includes(wanted)),
  );
}
