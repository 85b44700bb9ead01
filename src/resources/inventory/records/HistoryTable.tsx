/*
 * Shows one tab of a person's history as a paged table. Learners get their own columns and lead to
 * another person; the other tabs share the record columns. The two borrowing tabs add a slip
 * column and open the request itself, while the remaining rows open as plain details.
 */
import { useState } from 'react';
import { useWorkspace } from '@/app/shell/workspace';
import { counted } from '@/app/ui/counted';
import { type RecordColumn, RecordTable } from '@/app/ui/table/RecordTable';
import { PrintButtons } from '../../PrintButtons';
import { loadBorrowingSlips } from '../../slips/borrowingSlips';
import type { InventoryPersonProfile, InventoryRecord, RelatedStudent } from '../api';
import { InventoryVisual } from '../InventoryVisual';
import type { RecordOpeners } from './openers';
import { dateOf, type HistoryTab, itemOrPlace, statusOf } from './personHistory';

/**
 * Shared by all tabs but the learners. A row without an id shows a dash instead of a number.
 */
const columns: RecordColumn<InventoryRecord>[] = [
  { label: 'Record', cell: ({ id }) => (id ? `#${id}` : '—') },
  {
    label: 'Item / Location',
    cell: (row) => (
      <span className="history-item">
        <InventoryVisual record={row} size="sm" /> {itemOrPlace(row)}
      </span>
    ),
  },
  { label: 'Status', cell: statusOf },
  { label: 'Date', cell: dateOf },
];

/**
 * Missing counts are shown as 0, so a learner without figures reads "0 overdue".
 */
const learnerColumns: RecordColumn<RelatedStudent>[] = [
  { label: 'Learner', cell: ({ full_name }) => <strong>{full_name}</strong> },
  { label: 'LRN', cell: ({ lrn }) => lrn || 'No LRN' },
  { label: 'Supervised', cell: ({ request_count }) => counted(request_count ?? 0, 'request') },
  { label: 'Overdue', cell: ({ overdue_count }) => `${overdue_count ?? 0} overdue` },
];

/**
 * Turns the tab key into words: custodian_assignments gives "No custodian assignments records were
 * found."
 */
const emptyOf = (tab: HistoryTab) => ({ title: `No ${tab.replaceAll('_', ' ')} records were found.` });

type Props = Pick<RecordOpeners, 'openBorrowing' | 'openPerson' | 'openDetails'> & {
  profile: InventoryPersonProfile;
  tab: HistoryTab;
};

/** One list of a person's history. */
export function HistoryTable({ profile, tab, openBorrowing, openPerson, openDetails }: Props) {
  // Nothing here resets the page when the tab changes. The person dialog keys this table by tab,
  // so a new tab mounts it afresh on page 1.
  const [page, setPage] = useState(1);
  const { school } = useWorkspace().nimbraContext;
  const paging = { page, onPage: setPage, empty: emptyOf(tab) };
  // Has to stay below the hooks, which must run on each render. Returning here also narrows the
  // tab type, so profile[tab] further down holds inventory records and no learners.
  if (tab === 'related_students') {
    return (
      <RecordTable
        {...paging}
        columns={learnerColumns}
        rows={profile.related_students ?? []}
        keyOf={({ id }) => id}
        onOpen={({ id }) => openPerson({ type: 'student', id })}
      />
    );
  }
  // Both lists hold borrowing requests, so their row ids can be used to open a request and to load
  // its slip.
  const isBorrowing = tab === 'borrowing' || tab === 'supervised_borrowing';
  const slipColumn: RecordColumn<InventoryRecord> = {
    label: 'Printable slip',
    cell: ({ id }) => (
      <span className="history-slip">
        <PrintButtons
          size="sm"
          pdf="PDF"
          slips={() => loadBorrowingSlips([id], school)}
          fallback="The borrowing slips could not be prepared."
        />
      </span>
    ),
  };
  return (
    <RecordTable
      {...paging}
      columns={isBorrowing ? [...columns, slipColumn] : columns}
      rows={profile[tab] ?? []}
      keyOf={({ id }) => id}
      onOpen={(row) =>
        isBorrowing
          ? openBorrowing({ id: row.id }, 'requests')
          : openDetails(row, `Record #${row.id}`, 'Inventory history')
      }
    />
  );
}
