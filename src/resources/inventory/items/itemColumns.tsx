/*
 * Defines how an inventory item is drawn in a table, one column per constant. The plain columns
 * need nothing but the item, so different tables can share them. listColumns puts them first and
 * adds custodian and acquisition date; it is a function because the custodian cell needs the
 * caller's handler for opening a person.
 */
import { grouped } from '@/app/ui/counted';
import type { RecordColumn } from '@/app/ui/table/RecordTable';
import { InventoryStatusPill } from '../InventoryStatusPill';
import { ListDate } from '../ListDate';
import { PersonLink } from '../PersonLink';
import { RecordName } from '../RecordName';
import type { InventoryItem, InventoryPerson } from '../records';

type Column = RecordColumn<InventoryItem>;

/** By what else an item is known. */
export const assetCode = ({ code, property_number, serial_number }: InventoryItem) =>
  code || property_number || serial_number;

export const nameColumn: Column = {
  label: 'Item',
  // The note takes the first non-empty code: with code '' and property number 'P-7' it reads
  // 'P-7'. The fixed text appears when all three are empty.
  cell: (item) => <RecordName record={item} name={item.name} note={assetCode(item) || 'No asset code'} />,
};

export const categoryColumn: Column = {
  label: 'Category',
  // An empty category name and a null one read alike, and the type line is left out when there is
  // no type.
  cell: ({ category_name, category_type }) => (
    <>
      {category_name || 'Uncategorized'}
      {category_type && <small>{category_type}</small>}
    </>
  ),
};

export const locationColumn: Column = {
  label: 'Location',
  cell: ({ location_name }) => location_name || 'Unassigned',
};

export const stockColumn: Column = {
  label: 'Stock',
  // With 3 of 10 available, no unit and a minimum of 2, the cell reads "3 / 10" and below it "pc ·
  // min 2". The non-breaking spaces keep the two amounts on one line.
  cell: ({ available_qty, quantity, unit, min_stock }) => (
    <>
      {grouped(available_qty)}&nbsp;/&nbsp;{grouped(quantity)}
      <small>
        {unit || 'pc'} · min {grouped(min_stock)}
      </small>
    </>
  ),
};

export const conditionColumn: Column = {
  label: 'Condition',
  cell: ({ condition }) => <InventoryStatusPill value={condition} />,
};

/** All that the master list tells of an item. */
export const listColumns = (onPerson: (person: InventoryPerson) => void): Column[] => [
  nameColumn,
  categoryColumn,
  locationColumn,
  stockColumn,
  conditionColumn,
  {
    label: 'Custodian',
    // A custodian can have a name but no user id; the link then gets null for its person.
    cell: ({ custodian_name, custodian_user_id: id }) => (
      <PersonLink name={custodian_name} person={id ? { type: 'user', id } : null} onOpen={onPerson} />
    ),
  },
  { label: 'Acquired', cell: ({ acquisition_date }) => <ListDate of={acquisition_date} /> },
];
