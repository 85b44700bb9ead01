import { learnerSortName } from '@/papers/learnerOrder';
import type { Learner } from '../records';

/** What is asked before a learner is taken off a class list. */
export const removalQuestion = (learner: Learner, section: string) => ({
  text: `Remove ${learnerSortName(learner)} from ${section}? The learner profile and historical records will be preserved.`,
  confirmLabel: 'Remove',
  danger: true,
});
