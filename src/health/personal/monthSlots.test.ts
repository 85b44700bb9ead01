/*
 * Checks the caption of a calendar month and whether it opens, for each way a month can stand,
 * with and without the right to measure.
 */
import { expect, test } from 'vitest';
import type { HealthMeasurement } from '../records';
import { monthSlot } from './monthSlots';

/**
 * An approved record with edits left, which is the case that opens; the changes are spread last
 * and so win over these values.
 */
const measured = (changes: Partial<HealthMeasurement> = {}) => ({
  is_due: false,
  record: {
    bmi: 17.65,
    bmi_category: 'Normal',
    review_status: 'approved',
    self_edits_remaining: 2,
    ...changes,
  } as HealthMeasurement,
});

// Each row gives the slot, then the caption and opens as expected for someone who may measure.
test.each([
  ['due', { record: null, is_due: true }, 'Record required', true],
  ['to come', { record: null, is_due: false }, 'Upcoming', false],
  ['measured', measured(), 'BMI 17.65 · Normal · tap to update', true],
  ['outside the reference', measured({ bmi_category: null }), 'BMI 17.65 · tap to update', true],
  ['waiting', measured({ review_status: 'pending' }), 'BMI 17.65 · awaiting review', false],
  [
    'changed three times',
    measured({ self_edits_remaining: 0 }),
    'BMI 17.65 · Normal · contact school nurse to revise',
    false,
  ],
])('a month that is %s', (_, slot, caption, opens) => {
  expect(monthSlot(slot, true)).toMatchObject({ caption, opens });
  // Without the right to measure no month opens, whatever its row expects above.
  expect(monthSlot(slot, false).opens).toBe(false);
});

test('nobody is asked to tap what they may not change', () => {
  // The missing hint is dropped before the parts are joined, so no separator is left at the end.
  expect(monthSlot(measured(), false).caption).toBe('BMI 17.65 · Normal');
});
