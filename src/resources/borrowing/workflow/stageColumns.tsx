/*
 * Builds the table columns that describe borrowing requests as they move from approval to return.
 * The caller supplies two callbacks: one opens a person, the other tells by request id whether a
 * write still waits on the device. Both are captured by the cells, so the columns must be built
 * again when either changes. The status cell settles between the local wait, a pending return and
 * the stored statuses.
 */
import { Badge } from '@/app/ui/Badge';
import type { RecordColumn } from '@/app/ui/table/RecordTable';
import { borrowerOf } from '../../borrower';
import type { InventoryPerson } from '../../inventory/api';
import { formatInventoryDate } from '../../inventory/formats';
import { InventoryStatusPill } from '../../inventory/InventoryStatusPill';
import { PersonLink } from '../../inventory/PersonLink';
import type { BorrowingRequest } from '../api';
import { requestBorrower, requestItems, requestLocation, requestNumber } from '../requestIdentity';

function Status({ row, isUnsent }: { row: BorrowingRequest; isUnsent: boolean }) {
  // Tested first, so a waiting write hides whatever status the row carries.
  if (isUnsent) return <Badge tone="warning">Waits on this device</Badge>;
  if (row.return_request_status === 'pending') return <Badge tone="warning">Pending review</Badge>;
  // The latest step wins: with `release_status` "released" and `return_status` "returned", the
  // pill reads "returned". Empty values fall through to the approval.
  return <InventoryStatusPill value={row.return_status || row.release_status || row.approval_status} />;
}

export function stageColumns(
  onPerson: (person: InventoryPerson) => void,
  isUnsent: (id: number) => boolean,
): RecordColumn<BorrowingRequest>[] {
  return [
    requestNumber,
    {
      label: 'Borrower',
      className: requestBorrower,
      cell: (row) => (
        <PersonLink
          name={row.borrower_name || row.borrower_lrn || 'Borrower'}
          person={borrowerOf(row)}
          onOpen={onPerson}
        />
      ),
    },
    {
      ...requestItems,
      // An empty summary falls back to the count: 3 gives "3 item(s)", and null gives "0 item(s)".
      cell: ({ items_summary, item_count }) => items_summary || `${item_count ?? 0} item(s)`,
    },
    {
      label: 'Teacher',
      // Without an id there is nobody to open, so `PersonLink` shows the bare name, or a dash if
      // that is missing too.
      cell: ({ supervising_teacher_user_id: id, supervising_teacher_name: name }) => (
        <PersonLink name={name} person={id ? { type: 'user', id } : null} onOpen={onPerson} />
      ),
    },
    requestLocation,
    { label: 'Due', cell: ({ return_due_date }) => formatInventoryDate(return_due_date) },
    { label: 'Status', cell: (row) => <Status row={row} isUnsent={isUnsent(row.id)} /> },
  ];
}
