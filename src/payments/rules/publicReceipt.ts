/*
 * Maps the status fields of a receipt to a headline, a sentence and a verified flag. The checks
 * run in order and the first match returns; a state that none of them knows is worded as a
 * submission awaiting verification.
 */
import type { PublicReceipt } from '../records';

/** What whoever holds a receipt is told of it. */
export function receiptState(receipt: PublicReceipt): {
  isVerified: boolean;
  line: string;
  sentence: string;
} {
  // payment_status outranks status, and `||` lets empty text fall through like a missing value.
  const state = receipt.payment_status || receipt.status || 'official_paid';
  const isClaim = Boolean(receipt.system_receipt_number);
  // 'verified' counts only together with a system_receipt_number; a payment needs 'official_paid'.
  if (state === 'official_paid' || (isClaim && state === 'verified')) {
    return {
      isVerified: true,
      line: 'Nimbra verified collection',
      sentence: 'This QR view confirms the official collection in Nimbra.',
    };
  }
  if (state === 'pending_remittance') {
    return {
      isVerified: false,
      line:
        receipt.custody_status === 'remittance_pending'
          ? 'Nimbra remittance awaiting GPTA treasurer approval'
          : 'Nimbra cash held by the collecting teacher',
      sentence:
        'This cash was recorded but is not officially paid until the GPTA treasurer approves the remittance.',
    };
  }
  if (state === 'rejected') {
    return {
      isVerified: false,
      line: 'Nimbra receipt submission · rejected',
      sentence: 'This submission was rejected and is not counted as collected.',
    };
  }
  return {
    isVerified: false,
    line: `Nimbra receipt submission · ${receipt.status ?? state}`,
    sentence: 'This submission is awaiting verification and is not yet counted as collected.',
  };
}
