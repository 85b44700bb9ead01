/*
 * Holds the words of the inventory pages: the labels of statuses, types, conditions and report
 * kinds, the choice lists made from them, and the tone of a status. Keeping the lists derived from
 * the label records means that a new label shows up in its filter too.
 */
import type { Choice } from '@/app/ui/ChoiceField';
import type { ApprovalStatus } from '../borrowing/records';
import type { ItemCondition, ReportKind, TransactionStatus } from './records';

/**
 * Object.entries keeps the order in which these keys are written, so the order of a record is the
 * order of its choices. { new: 'New' } becomes { value: 'new', label: 'New' }.
 */
const choicesOf = <Value extends string>(labels: Record<Value, string>) =>
  Object.entries(labels).map(([value, label]) => ({ value, label })) as Choice<Value>[];

export const transactionStatusLabels: Record<TransactionStatus, string> = {
  active: 'Active',
  overdue: 'Overdue',
  returned: 'Returned',
  lost: 'Lost',
  cancelled: 'Cancelled',
};
export const transactionStatusFilter = choicesOf(transactionStatusLabels);

export const transactionTypeLabels = {
  borrow: 'Borrow',
  return: 'Return',
  release: 'Release',
  receive: 'Receive',
  transfer: 'Transfer',
  dispose: 'Dispose',
  repair: 'Repair',
  lost: 'Lost',
};
export const transactionTypeFilter = choicesOf(transactionTypeLabels);

export const inventoryConditions = choicesOf<ItemCondition>({
  new: 'New',
  good: 'Good',
  fair: 'Fair',
  poor: 'Poor',
  damaged: 'Damaged',
  disposed: 'Disposed',
});

export const approvalFilterOptions = choicesOf<ApprovalStatus>({
  pending: 'Pending approval',
  approved: 'Approved',
  rejected: 'Not approved',
});

export const inventoryReportKinds = choicesOf<ReportKind>({
  items: 'Active items',
  low_stock: 'Low stock',
  transactions: 'Transactions',
  custodians: 'Custodians',
});

const toneWords = {
  success: ['active', 'good', 'new', 'returned', 'released', 'approved', 'success'],
  danger: ['overdue', 'lost', 'damaged', 'poor', 'rejected', 'danger'],
  warning: ['pending', 'fair', 'warning'],
} as const;

/** The colour of a status or a condition. */
export function statusTone(status: string | null | undefined): 'success' | 'danger' | 'warning' | 'info' {
  // Matches whole words in exact case. 'overdue' gives 'danger', while 'cancelled', null and
  // undefined match nothing and give 'info'.
  for (const tone of ['success', 'danger', 'warning'] as const) {
    if (toneWords[tone].some((word) => word === status)) return tone;
  }
  return 'info';
}
