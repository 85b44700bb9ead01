/*
 * Checks the wording and the verified flag that receiptState derives from a receipt's status
 * fields. Each case merges its fields into a bare receipt with an amount, so the first one shows
 * the result when no status is given at all.
 */
import { expect, test } from 'vitest';
import { receiptState } from './publicReceipt';

const claim = { system_receipt_number: 'CLM-1' };
const held = { payment_status: 'pending_remittance' };

test.each([
  ['a payment that says nothing more', {}, 'Nimbra verified collection', 'confirms the official'],
  [
    'a verified claim',
    { ...claim, status: 'verified' },
    'Nimbra verified collection',
    'confirms the official',
  ],
  [
    'a claim',
    { ...claim, status: 'pending' },
    'Nimbra receipt submission · pending',
    'awaiting verification',
  ],
  [
    'a refused claim',
    { ...claim, status: 'rejected' },
    'Nimbra receipt submission · rejected',
    'was rejected',
  ],
  [
    'cash in the class',
    { ...held, custody_status: 'teacher_held' },
    'Nimbra cash held by the collecting teacher',
    'not officially paid until',
  ],
  [
    'cash that was handed on',
    { ...held, custody_status: 'remittance_pending' },
    'Nimbra remittance awaiting GPTA treasurer approval',
    'not officially paid until',
  ],
])('says of %s what it is worth', (_what, receipt, line, sentence) => {
  const state = receiptState({ amount: 1, ...receipt });
  expect(state.line).toBe(line);
  expect(state.sentence).toContain(sentence);
  // The flag is tied to the exact line, so a case with any other line must come back unverified.
  expect(state.isVerified).toBe(line === 'Nimbra verified collection');
});
