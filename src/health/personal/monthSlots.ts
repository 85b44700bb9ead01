import type { HealthMonthSlot } from '../records';

export type SlotState = 'complete' | 'due' | 'upcoming';

/** How a month stands in the learner's calendar; `opens` when the learner can add to it or change it now. */
export function monthSlot(
  { record, is_due }: Pick<HealthMonthSlot, 'record' | 'is_due'>,
  mayMeasure: boolean,
): { state: SlotState; caption: string; opens: boolean } {
  if (!record) {
    return is_due
      ? { state: 'due', caption: 'Record required', opens: mayMeasure }
      : { state: 'upcoming', caption: 'Upcoming', opens: false };
  }
  const { bmi, bmi_category, review_status, self_edits_remaining } = record;
  const isPending = review_status === 'pending';
  const opens = mayMeasure && !isPending && self_edits_remaining > 0;
  const next = () => {
    if (isPending) return 'awaiting review';
    if (self_edits_remaining <= 0) return 'contact school nurse to revise';
    return opens && 'tap to update';
  };
  return {
    state: 'complete',
    // What waits for review is no result yet.
    caption: [bmi && `BMI ${bmi}`, !isPending && bmi_category, next()].filter(Boolean).join(' · '),
    opens,
  };
}
