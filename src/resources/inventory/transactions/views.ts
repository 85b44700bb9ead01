/*
 * Names the three views of the transactions list and states which values each filter accepts,
 * together with the empty starting filters.
 */
import type { Choice } from '@/app/ui/ChoiceField';
import { inventoryConditions, transactionStatusFilter, transactionTypeFilter } from '../vocabulary';

export const views = [
  { value: 'borrowers', label: 'Grouped by borrower' },
  { value: 'equipment', label: 'Equipment usage history' },
  { value: 'records', label: 'Individual records' },
] as const;
export type View = (typeof views)[number]['value'];

/** Conditions at a use; a thing that was disposed of isn't lent any more. */
export const conditionFilter: Choice[] = [
  ...inventoryConditions.filter(({ value }) => value !== 'disposed'),
  { value: 'lost', label: 'Lost' },
];

/**
 * The leading empty string means "no filter". A view must be one of the three, so filterValues
 * cuts it off again with slice(1).
 */
const valuesOf = (choices: readonly Choice[]) => ['', ...choices.map(({ value }) => value)];

export const noFilters = { view: 'borrowers', q: '', status: '', condition: '', type: '', date: '' };
/**
 * Search text and date have no entry here, as they have no fixed choices.
 */
export const filterValues = {
  view: valuesOf(views).slice(1),
  status: valuesOf(transactionStatusFilter),
  condition: valuesOf(conditionFilter),
  type: valuesOf(transactionTypeFilter),
};
