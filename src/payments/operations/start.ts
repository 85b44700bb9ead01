import { manilaDate } from '@/app/dates/clock';
import { noAllocation } from '../rules/breakdown';
import type { ContributionPackage } from '../rules/notices';
import { change, emptyReceiptForm, openDialog, type PaymentsStore, type ReceiptForm } from './store';

export const isBegun = ({ lines, receiptNumber, image, remarks }: ReceiptForm): boolean =>
  Boolean(receiptNumber || image || remarks) || lines.some((line) => Object.values(line).some(Boolean));

/** What an earlier claim was left with stays, but for the choice that it was made for. */
export function startReceiptClaim(store: PaymentsStore): void {
  const { receiptForm } = store.get();
  change(store, {
    allocation: noAllocation,
    // The page may be open since yesterday.
    receiptForm: isBegun(receiptForm) ? { ...receiptForm, linesFor: '' } : emptyReceiptForm(manilaDate()),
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
