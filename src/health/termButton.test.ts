/*
 * Runs termButton through a table of terms and viewers, comparing the label and whether the button
 * opens; the hints are not compared. Rows that differ only in the viewer show which limits hold
 * for learners alone.
 */
import { expect, test } from 'vitest';
import type { HealthMeasurement } from './records';
import { termButton } from './termButton';

/**
 * The three viewers differ only in these two rights.
 */
const learner = { can_self_measure: true, can_edit_scoped: false };
const nurse = { can_self_measure: false, can_edit_scoped: true };
const reader = { can_self_measure: false, can_edit_scoped: false };
/**
 * The plain case; the rows spread it and change just what they are about.
 */
const begun = { record: null, awaitsReview: false, hasStarted: true };
/**
 * The cast allows a record with the one field that termButton reads from it.
 */
const record = { self_edits_remaining: 1 } as HealthMeasurement;
const used = { self_edits_remaining: 0 } as HealthMeasurement;

test.each([
  ['a term without a record', begun, learner, 'Add record', true],
  ['a record', { ...begun, record }, learner, 'Edit record', true],
  [
    'a record that was changed as often as allowed',
    { ...begun, record: used },
    learner,
    'Edit record',
    false,
  ],
  ['one that waits for review', { ...begun, awaitsReview: true }, learner, 'Add record', false],
  ['the same for who reviews it', { ...begun, awaitsReview: true }, nurse, 'Add record', true],
  ['a term to come', { ...begun, hasStarted: false }, nurse, 'Not started', false],
  ['a record of a term to come', { ...begun, record, hasStarted: false }, nurse, 'Edit record', true],
  ['someone who only reads', begun, reader, undefined, false],
])('%s', (_, entry, rights, label, opens) => {
  const button = termButton(entry, rights);
  // No button at all counts as an undefined label that does not open, as in the last row.
  expect([button?.label, button?.opens ?? false]).toEqual([label, opens]);
});
