import { type Exit, hadLeftBefore } from '../exits';
import type { AssignmentGroup, GradeItem } from '../types';

type Member = Exit & { id: number };

/** The pair or group of the item to which the learner belongs. */
export function assignmentGroupOf(item: GradeItem, learnerId: number): AssignmentGroup | undefined {
  return item.assignment_groups?.find((group) => group.student_ids.some((id) => Number(id) === learnerId));
}

export const isGroupWork = ({ assignment_mode }: GradeItem) =>
  assignment_mode === 'pair' || assignment_mode === 'group';

/** Whether the learner always has the same score as the others of the pair or group: not who had left when they worked. */
export function isSharedScore(item: GradeItem, learner: Member): boolean {
  return (
    isGroupWork(item) &&
    !item.allow_individual_grading &&
    Boolean(assignmentGroupOf(item, learner.id)) &&
    !hadLeftBefore(learner, item)
  );
}

/** Why a score can't be typed in; empty when it can. `recordOpen` says whether the viewer may change the record at all. */
export function scoreLock(recordOpen: boolean, item: GradeItem, learner: Member): string {
  if (!recordOpen) return 'This class record is read-only.';
  if (item.source_type === 'attendance') return 'This score is synchronized from attendance.';
  if (isSharedScore(item, learner)) {
    return 'Use the activity’s group grading controls to change this shared score.';
  }
  return '';
}
