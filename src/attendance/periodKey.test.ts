/*
 * Checks the period key in both directions: an id of 0 or null is passed over for the next one,
 * and the key leads back to a single field.
 */
import { expect, test } from 'vitest';
import { periodKeyOf, periodKeyParams } from './periodKey';

test.each([
  [{ attendance_schedule_id: 41, class_schedule_id: 7 }, '41', { attendance_schedule_id: 41 }],
  [{ attendance_schedule_id: 0, class_schedule_id: 7 }, 'class:7', { class_schedule_id: 7 }],
  [{ class_schedule_id: null, jhs_program_row_id: 12 }, 'jhs:12', { jhs_program_row_id: 12 }],
  [{}, '', {}],
  [null, '', {}],
])('the period of %j is "%s"', (schedule, key, params) => {
  expect(periodKeyOf(schedule)).toBe(key);
  expect(periodKeyParams(key)).toEqual(params);
});
