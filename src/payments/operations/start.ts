import { manilaDate } from '@/app/dates/clock';
import { noAllocation } from '../rules/breakdown';
import type { ContributionPackage } from '../rules/notices';
import { change, emptyReceiptForm, openDialog, type PaymentsStore } from './store';

/** What an earlier claim was left with stays, but for the choice that it was made for. */
export function startReceiptClaim(store: PaymentsStore): void {
  const { receiptForm } = store.get();
  const { lines, receiptNumber, image, remarks } = receiptForm;
  const isBegun =
    receiptNumber || image || remarks || lines.some((line) => Object.values(line).some(Boolean));
  change(store, {
    allocation: noAllocation,
    // The page may be open since yesterday.
    receiptForm: isBegun ? { ...receiptForm, linesFor: '' } : emptyReceiptForm(manilaDate()),
  });
  openDialog(store, { kind: 'claim' });
}

export function startCashAllocation(store: PaymentsStore, chosen?: ContributionPackage): void {
  change(store, {
    receiptForm: emptyReceiptForm(manilaDate()),
    allocation: { ...noAllocation, contribution: chosen ? `package:${chosen.key}` : '' },
  });
  openDialog(store, { kind: 'allocate' });
}
