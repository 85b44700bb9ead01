/*
 * Checks when a learner may edit a measurement and when a reviewer may decide on one.
 */
import { expect, test } from 'vitest';
import type { HealthMeasurement, HealthPermissions } from '../records';
import { rightsOf } from './measurementRights';

/**
 * The cast allows a record with little more than the fields that rightsOf reads; revises stays
 * undefined.
 */
const record = { id: 1, review_status: 'approved', self_edits_remaining: 2 } as HealthMeasurement;
const pending = { ...record, id: 2, review_status: 'pending' } as HealthMeasurement;
const learner = { can_self_measure: true } as HealthPermissions;

// In the last case the history holds a pending record with revises 1, which blocks record 1.
test.each([
  ['an approved measurement', record, [record], true],
  ['one without updates left', { ...record, self_edits_remaining: 0 }, [record], false],
  ['one that waits itself', pending, [pending], false],
  ['one whose change waits', record, [record, { ...pending, revises: 1 }], false],
])('whether learners may change %s', (_case, changed, history, expected) => {
  expect(rightsOf(changed, history, learner).canEdit).toBe(expected);
});

test('only reviewers decide, and only on what waits', () => {
  const reviewer = { can_manage_health: true } as HealthPermissions;
  // A learner has neither reviewer flag here, so canReview is undefined and not false, hence
  // toBeFalsy.
  expect(rightsOf(pending, [pending], learner).canReview).toBeFalsy();
  expect(rightsOf(pending, [pending], reviewer).canReview).toBe(true);
  expect(rightsOf(record, [record], reviewer).canReview).toBe(false);
});
