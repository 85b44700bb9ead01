/*
 * Holds the choices of transaction type and the two tests that tell whether a medicine runs low or
 * is past its date.
 */
import type { ClinicMedicine, TransactionType } from '../records';

export const transactionTypes: { value: TransactionType; label: string }[] = [
  { value: 'dispensed', label: 'Dispensed' },
  { value: 'stock_in', label: 'Stock in' },
  { value: 'adjustment', label: 'Adjustment / stock out' },
  { value: 'expired', label: 'Expired' },
  { value: 'disposed', label: 'Disposed' },
];

/**
 * Reaching the level is enough: a stock of 10 with a reorder level of 10 is low, 10.01 is not.
 */
export const isLow = ({
  stock_quantity,
  reorder_level,
}: Pick<ClinicMedicine, 'stock_quantity' | 'reorder_level'>) => stock_quantity <= reorder_level;

/**
 * Dates are compared as text, which needs the year-first form on both sides. A medicine still
 * counts as good on its expiry date, and one without a date doesn't expire.
 */
export const hasExpired = ({ expiry_date }: Pick<ClinicMedicine, 'expiry_date'>, today: string) =>
  expiry_date !== null && expiry_date < today;
