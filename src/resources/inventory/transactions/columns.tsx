/*
 * Defines the table columns for the three views of inventory transactions: borrower groups,
 * equipment uses and single records. The borrower columns are a plain list, while the other two
 * are functions, because their cells need the callbacks that open an item or a person. The small
 * helpers above the equipment columns turn one use into the item to open, the wording of its end
 * and the colour of its pill.
 */
import { NameButton } from '@/app/ui/NameButton';
import type { RecordColumn } from '@/app/ui/table/RecordTable';
import { borrowerOf } from '../../borrower';
import { ListCount } from '../../ListCount';
import { InventoryStatusPill } from '../InventoryStatusPill';
import { ListDate } from '../ListDate';
import { PersonLink } from '../PersonLink';
import type { BorrowerGroup, EquipmentUse, InventoryTransaction } from '../records';
import type { AccountedItem, RecordOpeners } from '../records/openers';
import { transactionStatusLabels, transactionTypeLabels } from '../vocabulary';

export const borrowerColumns: RecordColumn<BorrowerGroup>[] = [
  {
    label: 'Borrower',
    // Uses || so that an empty string falls through like null. With a name and no LRN, the second
    // line shows the username.
    cell: ({ borrower_name, username, lrn }) => (
      <>
        <strong>{borrower_name || username || lrn}</strong>
        <small>{lrn || username}</small>
      </>
    ),
  },
  { label: 'Records', cell: ({ record_count }) => record_count },
  { label: 'Latest item', cell: ({ latest_item }) => latest_item || '—' },
  { label: 'Location', cell: ({ latest_location }) => latest_location || '—' },
  { label: 'Active', cell: ({ active_count }) => <ListCount of={active_count} /> },
  { label: 'Overdue', cell: ({ overdue_count }) => <ListCount of={overdue_count} isLate /> },
  { label: 'Returned', cell: ({ returned_count }) => <ListCount of={returned_count} /> },
  { label: 'Lost', cell: ({ lost_count }) => <ListCount of={lost_count} /> },
];

type Openers = Pick<RecordOpeners, 'openItem' | 'openPerson'>;

/**
 * Both fields may be null, so ItemLink falls back from name to code to a fixed text and the button
 * is never without words.
 */
type Item = { item_name: string | null; item_code: string | null };

const ItemLink = ({ row, onOpen }: { row: Item; onOpen: () => void }) => (
  <NameButton onClick={onOpen}>
    <strong>{row.item_name || row.item_code || 'Inventory item'}</strong>
  </NameButton>
);

/** Of a request the item as it was lent, else the item itself. */
const itemOf = ({ request_item_id, item_id, item_name }: EquipmentUse): AccountedItem =>
  request_item_id ? { request_item_id, name: item_name } : { inventory_item_id: item_id, name: item_name };

/**
 * Shared by openEnd and toneOf, so that the wording and the colour agree on what counts as still
 * out.
 */
const isOut = ({ status }: EquipmentUse) => status === 'active' || status === 'overdue';

/** Direct transactions end without an inspection. */
function openEnd(use: EquipmentUse): string {
  // Reached only when no return condition is noted. Lost gives 'lost', active or overdue gives
  // 'pending return', and the rest, such as a returned item without a noted condition, gives 'not
  // recorded'.
  if (use.status === 'lost') return 'lost';
  return isOut(use) ? 'pending return' : 'not recorded';
}

/** In a history, what is still out stands apart from what has come back. */
function toneOf(use: EquipmentUse) {
  // Differs on purpose from statusTone, where active is 'success' and overdue is 'danger': here
  // both are 'warning', and lost or cancelled is 'info'.
  if (use.status === 'returned') return 'success';
  return isOut(use) ? 'warning' : 'info';
}

export const equipmentColumns = ({ openItem, openPerson }: Openers): RecordColumn<EquipmentUse>[] => [
  {
    label: 'Equipment / serial',
    cell: ({ equipment_number, serial_number }) => (
      <>
        <strong>{equipment_number || 'Unnumbered equipment'}</strong>
        <small>{serial_number || 'No serial number'}</small>
      </>
    ),
  },
  {
    label: 'Item and location',
    // With request_item_id 12 the link opens { request_item_id: 12 }; without one it opens the
    // inventory item by item_id.
    cell: (row) => (
      <>
        <ItemLink row={row} onOpen={() => openItem(itemOf(row))} />
        <small>{row.location_name || 'No location recorded'}</small>
      </>
    ),
  },
  {
    label: 'Student borrower / user',
    // The LRN comes first; without it, borrower_student_id decides between a student and staff.
    cell: (row) => (
      <>
        <PersonLink name={row.borrower_name} person={borrowerOf(row)} onOpen={openPerson} />
        <small>{row.borrower_lrn || (row.borrower_student_id ? 'Student borrower' : 'Staff / user')}</small>
      </>
    ),
  },
  {
    label: 'Borrowed / released',
    cell: ({ borrowed_at, source }) => (
      <>
        <ListDate of={borrowed_at} />
        <small>{source === 'borrowing' ? 'Borrowing request' : 'Direct transaction'}</small>
      </>
    ),
  },
  {
    label: 'Due / returned',
    // The word and the date hang on the same field, so a return date is never labelled "Due".
    cell: ({ returned_at, due_at }) => (
      <>
        {returned_at ? 'Returned' : 'Due'} <ListDate of={returned_at || due_at} />
      </>
    ),
  },
  {
    label: 'Condition history',
    // A use released as 'good' and still active reads "good → pending return".
    cell: (use) => `${use.release_condition || 'not recorded'} → ${use.return_condition || openEnd(use)}`,
  },
  {
    label: 'Status',
    cell: (use) => <InventoryStatusPill value={use.status || 'recorded'} tone={toneOf(use)} />,
  },
];

export const transactionColumns = ({
  openItem,
  openPerson,
}: Openers): RecordColumn<InventoryTransaction>[] => [
  {
    label: 'Item',
    cell: (row) => (
      <ItemLink row={row} onOpen={() => openItem({ inventory_item_id: row.item_id, name: row.item_name })} />
    ),
  },
  {
    label: 'Type',
    // The cast only satisfies the compiler. A type without a label is shown as its raw code.
    cell: ({ transaction_type: type }) =>
      transactionTypeLabels[type as keyof typeof transactionTypeLabels] ?? type,
  },
  { label: 'Status', cell: ({ status }) => transactionStatusLabels[status] ?? status },
  {
    label: 'Borrower',
    cell: (row) => <PersonLink name={row.borrower_name} person={borrowerOf(row)} onOpen={openPerson} />,
  },
  { label: 'Quantity', cell: ({ quantity }) => quantity },
  { label: 'Borrowed', cell: ({ borrow_time }) => <ListDate of={borrow_time} /> },
  { label: 'Due', cell: ({ due_time }) => <ListDate of={due_time} /> },
];
