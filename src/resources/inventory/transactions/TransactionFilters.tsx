/*
 * Shows the filter bar of the transactions list and keeps no state of its own. The values and the
 * setter arrive as props from useTransactions, and each field hands back only the key that it
 * changes. Search, view and status show in all three views; the equipment view adds the condition,
 * and the records view adds the type and the date.
 */
import { ChoiceField } from '@/app/ui/ChoiceField';
import { DateField } from '@/app/ui/DateField';
import { SearchBox } from '@/app/ui/SearchBox';
import { Toolbar } from '@/app/ui/Toolbar';
import { transactionStatusFilter, transactionTypeFilter } from '../vocabulary';
import type { useTransactions } from './useTransactions';
import { conditionFilter, views } from './views';

/** Each view shows the filters that it knows. */
export function TransactionFilters({ view, filters, set }: ReturnType<typeof useTransactions>) {
  const { q, status, condition, type, date } = filters;
  // The summary joins two labels: view 'borrowers' with status 'overdue' reads "Grouped by
  // borrower · Overdue".
  const shownView = views.find(({ value }) => value === view)?.label;
  // An empty status matches no choice, because the list holds real statuses only. This is then
  // undefined, and the summary falls back to "All statuses".
  const shownStatus = transactionStatusFilter.find(({ value }) => value === status)?.label;
  return (
    <Toolbar summary={`${shownView} · ${shownStatus ?? 'All statuses'}`}>
      <SearchBox
        label="Search transactions"
        placeholder={
          view === 'equipment'
            ? 'Equipment number, serial, item, borrower, or LRN'
            : 'Type borrower, LRN, username, item, or code'
        }
        value={q}
        onChange={(text) => set({ q: text })}
      />
      <ChoiceField label="View" choices={views} value={view} onChange={(next) => set({ view: next })} />
      <ChoiceField
        label="Status"
        blank="All statuses"
        choices={transactionStatusFilter}
        value={status as ''}
        onChange={(next) => set({ status: next })}
      />
      {view === 'equipment' && (
        <ChoiceField
          label="Condition"
          blank="All conditions"
          choices={conditionFilter}
          value={condition}
          onChange={(next) => set({ condition: next })}
        />
      )}
      {view === 'records' && (
        <>
          <ChoiceField
            label="Type"
            blank="All types"
            choices={transactionTypeFilter}
            value={type as ''}
            onChange={(next) => set({ type: next })}
          />
          <DateField
            label="Date"
            type="date"
            optional
            value={date}
            onChange={(next) => set({ date: next })}
          />
        </>
      )}
    </Toolbar>
  );
}
