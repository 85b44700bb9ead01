import type { Choice } from '@/app/ui/ChoiceField';
import { choicesOf } from '@/app/ui/heldChoice';
import type { InventoryOptions, ReportFilters, ReportKind } from '../records';
import { inventoryConditions, transactionStatusFilter, transactionTypeFilter } from '../vocabulary';

/** As the address has them. */
export const reportFilters = {
  report: 'items',
  q: '',
  location_id: '',
  category_id: '',
  type: '',
  transaction_type: '',
  status: '',
  from: '',
  to: '',
};

export type AddressedReport = typeof reportFilters;

/** A report of another kind keeps only the filters that it has too. */
export const otherReport = (report: string): Partial<AddressedReport> => ({
  report,
  status: '',
  type: '',
  transaction_type: '',
  category_id: '',
});

/** What is asked for: who keeps things now, and dates only where records have one. */
export function askedReport({ from, to, ...filters }: AddressedReport): ReportFilters {
  const report = filters.report as ReportKind;
  return {
    ...filters,
    report,
    status: filters.status || (report === 'custodians' ? 'active' : ''),
    ...(report === 'transactions' && { from, to }),
  };
}

/** Without a blank one, the first choice holds until another is chosen. */
type Filter = [
  name: keyof AddressedReport,
  label: string,
  blank: string | undefined,
  choices: readonly Choice[],
];

const assignmentStatuses = [
  { value: 'active', label: 'Active assignments' },
  { value: 'inactive', label: 'Ended assignments' },
  { value: 'all', label: 'All assignments' },
];

/** By what a report can be narrowed, besides its text and its dates. */
export function filtersOf(report: string, options: InventoryOptions | null): Filter[] {
  const { categories = [], locations = [], types = [] } = options ?? {};
  const location: Filter = ['location_id', 'Location', 'All locations', choicesOf(locations)];
  if (report === 'custodians') {
    return [location, ['status', 'Assignment status', undefined, assignmentStatuses]];
  }
  if (report === 'transactions') {
    return [
      location,
      ['transaction_type', 'Transaction type', 'All transaction types', transactionTypeFilter],
      ['status', 'Status', 'All statuses', transactionStatusFilter],
    ];
  }
  return [
    location,
    ['category_id', 'Category', 'All categories', choicesOf(categories)],
    ['type', 'Type', 'All item types', types],
    ['status', 'Condition', 'All conditions', inventoryConditions],
  ];
}

/** What a report was narrowed to, in words; the location is named in any case. */
export function chosenFilters(
  filters: AddressedReport,
  options: InventoryOptions | null,
): [label: string, chosen: string][] {
  return filtersOf(filters.report, options)
    .filter(([name]) => name === 'location_id' || filters[name])
    .map(([name, label, blank, choices]) => {
      const chosen = choices.find(({ value }) => value === filters[name]);
      return [label, chosen?.label ?? (filters[name] || blank || '')];
    });
}
