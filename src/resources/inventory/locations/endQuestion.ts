import type { CustodianAssignment } from '../records';

/** What is asked before somebody no longer answers for a place or an item. */
export const endQuestion = ({ user_name, location_name, item_name }: CustodianAssignment) => ({
  title: 'End assignment?',
  text: `End ${user_name}’s assignment to ${location_name || item_name || 'the general inventory'}? Its history stays.`,
  confirmLabel: 'End assignment',
  danger: true,
});
