import { learnerSortName } from '@/papers/learnerOrder';
import type { Learner } from '../records';

const countedExits = ['transferred_out', 'dropped_out'];

/** Lists show how a learner left in place of the status. */
type Listed = Pick<Learner, 'section_id' | 'can_edit'> & { enrollment_status?: string | null };

/** Being in no class isn't leaving the school. Nothing is to be said of who has left already, or can't be recorded so. */
export const leaverRemark = ({ section_id, can_edit, enrollment_status }: Listed) =>
  section_id && can_edit !== false && !countedExits.includes(enrollment_status ?? '')
    ? ' If this learner has left the school, cancel, and record the transfer or dropout by the arrows under “Students”. School Form 4 doesn’t count it otherwise.'
    : '';

/** What is asked before a learner is taken off a class list. */
export const removalQuestion = (learner: Learner, section: string) => ({
  text: `Remove ${learnerSortName(learner)} from ${section}? The learner profile and historical records will be preserved.${leaverRemark(learner)}`,
  confirmLabel: 'Remove',
  danger: true,
});
