/*
 * Shows the latest transactions in a plain table without paging. A press on a row passes the
 * transaction to the parent, and a press on the borrower's name passes the person instead. Nothing
 * is loaded, sorted or kept here: the rows appear in the order in which they are given.
 */
import { Card } from '@/app/ui/Card';
import { type RecordColumn, RecordTable } from '@/app/ui/table/RecordTable';
import { borrowerOf } from '../../borrower';
import { formatInventoryDate, titleCaseOrUnknown } from '../formats';
import { InventoryStatusPill } from '../InventoryStatusPill';
import { PersonLink } from '../PersonLink';
import type { InventoryPerson, InventoryTransaction } from '../records';

type Props = {
  transactions: readonly InventoryTransaction[];
  onOpen: (transaction: InventoryTransaction) => void;
  onPerson: (person: InventoryPerson) => void;
};

export function RecentTransactions({ transactions, onOpen, onPerson }: Props) {
  const columns: RecordColumn<InventoryTransaction>[] = [
    { label: 'Item', cell: ({ item_name, item_code }) => item_name || item_code },
    { label: 'Type', cell: ({ transaction_type }) => titleCaseOrUnknown(transaction_type) },
    { label: 'Status', cell: ({ status }) => <InventoryStatusPill value={status} /> },
    {
      label: 'Borrower',
      // The person is worked out from the whole row, since a transaction names its borrower by
      // more than one field.
      cell: (row) => <PersonLink name={row.borrower_name} person={borrowerOf(row)} onOpen={onPerson} />,
    },
    { label: 'Borrow time', cell: ({ borrow_time }) => formatInventoryDate(borrow_time) },
    { label: 'Due time', cell: ({ due_time }) => formatInventoryDate(due_time) },
  ];
  // The table insists on paging, so the page is made as long as the list: 7 transactions give a
  // size of 7. An empty list gives 1, which keeps the size from being zero, and changing the page
  // does nothing.
  return (
    <Card eyebrow="Recent transactions" title="Latest inventory actions">
      <RecordTable<InventoryTransaction>
        columns={columns}
        rows={transactions}
        keyOf={({ id }) => id}
        page={1}
        onPage={() => {}}
        pageSize={Math.max(1, transactions.length)}
        onOpen={onOpen}
        empty={{ title: 'No recent inventory transactions were found.' }}
      />
    </Card>
  );
}
