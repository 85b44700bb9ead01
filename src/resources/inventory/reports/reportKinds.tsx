/*
 * Describes the kinds of report for both screen and paper: screen columns are built from openers,
 * so their cells can hold buttons and links, while printed columns give plain values by field name
 * or by function. Each description is typed by its own row and then widened to `ReportRow` by a
 * cast. The compiler therefore can't notice rows of one kind being read with the columns of
 * another, and a caller must look up the same kind that it asked the rows for.
 */
import { NameButton } from '@/app/ui/NameButton';
import type { RecordColumn } from '@/app/ui/table/RecordTable';
import { borrowerOf } from '../../borrower';
import type { SlipColumn } from '../../slips/slipDocument';
import { formatInventoryDate, formatMediumDate, titleCaseOrUnknown } from '../formats';
import { InventoryStatusPill } from '../InventoryStatusPill';
import { PersonLink } from '../PersonLink';
import type {
  CustodianAssignment,
  InventoryItem,
  InventoryTransaction,
  ReportKind,
  ReportRow,
} from '../records';
import type { RecordOpeners } from '../records/openers';

type Report<Row> = {
  /**
   * A function and not a list, because the cells need the openers of whoever shows the table.
   */
  columns(openers: RecordOpeners): RecordColumn<Row>[];
  /** On paper. */
  printed: SlipColumn<Row>[];
  /** What a row's details are headed by. */
  titleOf(row: Row): string;
};

/**
 * `||` lets an empty code give way to the property number as well as a missing one. Both column
 * lists use this; only the screen adds a dash when neither is there.
 */
const codeOf = ({ code, property_number }: InventoryItem) => code || property_number;

/**
 * Serves `items` and `low_stock` alike, so a change here shows in both reports. Screen and paper
 * are separate lists: a column added to one doesn't reach the other, and the custodian is on
 * screen only.
 */
const itemReport: Report<InventoryItem> = {
  titleOf: ({ name }) => name,
  // Counts use `??`, so a quantity of 0 shows as 0 and only null or undefined becomes a dash.
  // Texts use `||`, so an empty string becomes a dash too.
  columns: ({ openItem }) => [
    {
      label: 'Item',
      // `openItem` takes the id as `inventory_item_id`. An item row has it as `id`, while a
      // transaction row has it as `item_id`.
      cell: ({ id, name }) => (
        <NameButton onClick={() => openItem({ inventory_item_id: id, name })}>
          <strong>{name || '—'}</strong>
        </NameButton>
      ),
    },
    { label: 'Code', cell: (item) => codeOf(item) || '—' },
    { label: 'Category', cell: ({ category_name, category_type }) => category_name || category_type || '—' },
    { label: 'Location', cell: ({ location_name }) => location_name || '—' },
    { label: 'Quantity', cell: ({ quantity }) => quantity ?? '—' },
    { label: 'Available', cell: ({ available_qty }) => available_qty ?? '—' },
    {
      label: 'Condition',
      cell: ({ condition }) => (condition ? <InventoryStatusPill value={condition} /> : '—'),
    },
    { label: 'Custodian', cell: ({ custodian_name }) => custodian_name || '—' },
  ],
  printed: [
    { label: 'Item', value: 'name' },
    { label: 'Code', value: codeOf },
    { label: 'Category', value: 'category_name' },
    { label: 'Location', value: 'location_name' },
    { label: 'Quantity', value: 'quantity' },
    { label: 'Available', value: 'available_qty' },
    { label: 'Condition', value: 'condition' },
  ],
};

/**
 * An empty `item_name` gives way to `item_code` both on screen and on paper. The borrow time goes
 * through one formatter for both, but the type is put in title case on screen only.
 */
const transactionReport: Report<InventoryTransaction> = {
  titleOf: ({ item_name }) => item_name,
  columns: ({ openItem, openPerson }) => [
    {
      label: 'Item',
      cell: ({ item_id, item_name, item_code }) => (
        <NameButton onClick={() => openItem({ inventory_item_id: item_id, name: item_name })}>
          <strong>{item_name || item_code}</strong>
        </NameButton>
      ),
    },
    {
      label: 'Borrower',
      // The shown name comes straight from the row, while the person to open is worked out by
      // `borrowerOf`, as the transactions page does for its borrower groups.
      cell: (row) => <PersonLink name={row.borrower_name} person={borrowerOf(row)} onOpen={openPerson} />,
    },
    { label: 'Type', cell: ({ transaction_type }) => titleCaseOrUnknown(transaction_type) },
    { label: 'Quantity', cell: ({ quantity }) => quantity },
    { label: 'Status', cell: ({ status }) => <InventoryStatusPill value={status} /> },
    { label: 'Borrowed', cell: ({ borrow_time }) => formatInventoryDate(borrow_time) },
    { label: 'Processed by', cell: ({ processed_name }) => processed_name || '—' },
  ],
  printed: [
    { label: 'Item', value: ({ item_name, item_code }) => item_name || item_code },
    { label: 'Borrower', value: 'borrower_name' },
    { label: 'Type', value: 'transaction_type' },
    { label: 'Qty', value: 'quantity' },
    { label: 'Status', value: 'status' },
    { label: 'Borrowed', value: ({ borrow_time }) => formatInventoryDate(borrow_time) },
    { label: 'Processed by', value: 'processed_name' },
  ],
};

/**
 * A location wins over an item, so an assignment that has both shows its location. An empty
 * location with the item "Globe" gives "Globe", and one with neither counts as general inventory.
 */
const keptOf = ({ location_name, item_name }: CustodianAssignment) =>
  location_name || item_name || 'General inventory';
/**
 * Goes by truthiness: 1 and true both read "Active", while 0, null or a missing field reads
 * "Ended".
 */
const stateOf = ({ is_active }: CustodianAssignment) => (is_active ? 'Active' : 'Ended');

/**
 * `keptOf` and `stateOf` serve both column lists, so paper and screen word these two alike.
 * Remarks are on screen only.
 */
const custodianReport: Report<CustodianAssignment> = {
  titleOf: ({ user_name }) => user_name,
  columns: ({ openPerson }) => [
    {
      label: 'Custodian',
      // Without a `user_id` there is no account to open, so the link gets null in place of a
      // person.
      cell: ({ user_id: id, user_name }) => (
        <PersonLink name={user_name} person={id ? { type: 'user', id } : null} onOpen={openPerson} />
      ),
    },
    { label: 'Role', cell: ({ user_role }) => user_role },
    { label: 'Assignment', cell: ({ assignment_type }) => assignment_type },
    { label: 'Location / Item', cell: keptOf },
    { label: 'Assigned', cell: ({ assigned_date }) => formatMediumDate(assigned_date) },
    { label: 'Status', cell: stateOf },
    { label: 'Remarks', cell: ({ remarks }) => remarks || '—' },
  ],
  printed: [
    { label: 'Custodian', value: 'user_name' },
    { label: 'Role', value: 'user_role' },
    { label: 'Assignment', value: 'assignment_type' },
    { label: 'Location / Item', value: keptOf },
    { label: 'Assigned', value: ({ assigned_date }) => formatMediumDate(assigned_date) },
    { label: 'Status', value: stateOf },
  ],
};

/** The rows of a report are of its kind. */
const ofAnyKind = <Row extends ReportRow>(report: Report<Row>) => report as unknown as Report<ReportRow>;

/**
 * The `Record` over `ReportKind` makes the compiler ask for an entry here whenever a kind is added
 * to that type.
 */
export const reportKinds: Record<ReportKind, Report<ReportRow>> = {
  items: ofAnyKind(itemReport),
  low_stock: ofAnyKind(itemReport),
  transactions: ofAnyKind(transactionReport),
  custodians: ofAnyKind(custodianReport),
};
