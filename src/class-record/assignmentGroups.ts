/*
 * Tells whether the groups of a performance task can be used, and words the first problem found.
 * groupsProblem checks in order: that there are groups at all, then each size through
 * hasRightSize, then membership across groups.
 */
import type { AssignmentGroup, AssignmentMode } from './types';

/** How many learners can work together. */
export const memberLimit = (mode: AssignmentMode, groupLimit: number) => (mode === 'pair' ? 2 : groupLimit);

export function hasRightSize(mode: AssignmentMode, groupLimit: number, members: number): boolean {
  return members >= 2 && members <= memberLimit(mode, groupLimit);
}

/** Why a performance task can't be done like this; empty when it can. */
export function groupsProblem(
  mode: AssignmentMode,
  groupLimit: number,
  groups: readonly AssignmentGroup[],
): string {
  if (mode === 'individual') return '';
  if (groups.length === 0) return 'Create at least one pair or group before saving this performance task.';
  const wrong = groups.find(({ student_ids }) => !hasRightSize(mode, groupLimit, student_ids.length));
  if (wrong && mode === 'pair') return `${wrong.name || 'Each pair'} must contain exactly two learners.`;
  if (wrong) return `${wrong.name || 'Each group'} must contain 2 to ${groupLimit} learners.`;
  // Ids become numbers so that 8 and '8' are one learner: [7, 8] and ['8', 9] give four members
  // but a set of three.
  const members = groups.flatMap(({ student_ids }) => student_ids.map(Number));
  return new Set(members).size < members.length
    ? 'A learner can belong to only one pair or group in this activity.'
    : '';
}
