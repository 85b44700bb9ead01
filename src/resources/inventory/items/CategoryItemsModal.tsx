/*
 * Lists the items of one category in a dialog with its own search, status filter and paging. The
 * parent decides by `category` whether it is open, and also handles adding, editing and opening an
 * item. Typed text goes into `filters`, then through `useSettled` into the request, which is made
 * again when the category, the settled text, the status or the page changes.
 */
import { Plus } from 'lucide-react';
import { useState } from 'react';
import { useLoad } from '@/app/http/useLoad';
import { useSettled } from '@/app/http/useSettled';
import { Button } from '@/app/ui/Button';
import { ChoiceField } from '@/app/ui/ChoiceField';
import { counted } from '@/app/ui/counted';
import { ModalDialog } from '@/app/ui/ModalDialog';
import { SearchBox } from '@/app/ui/SearchBox';
import { Toolbar } from '@/app/ui/Toolbar';
import { PagedTable } from '../../PagedTable';
import { type InventoryCategory, type InventoryItem, type ItemFilters, listItems } from '../api';
import { RecordName } from '../RecordName';
import { ItemActions } from './ItemActions';
import { assetCode, conditionColumn, locationColumn, stockColumn } from './itemColumns';

/**
 * Goes into the request as `per_page` and to the table as well, so that both agree on how long a
 * page is.
 */
const pageSize = 25;
const statuses = [
  { value: 'active', label: 'Active' },
  { value: 'inactive', label: 'Inactive' },
  { value: 'all', label: 'All statuses' },
] as const;

const columns = [
  { label: 'Item', cell: (item: InventoryItem) => <RecordName record={item} name={item.name} /> },
  { label: 'Asset code', cell: (item: InventoryItem) => assetCode(item) || '—' },
  locationColumn,
  { ...stockColumn, label: 'Available' },
  conditionColumn,
  { label: 'Custodian', cell: ({ custodian_name }: InventoryItem) => custodian_name || '—' },
];

type Props = {
  /** Open while there is one. What was searched for stays for the next one. */
  category: InventoryCategory | undefined;
  onClose: () => void;
  onAdd: () => void;
  onEdit: (item: InventoryItem) => void;
  onOpen: (item: InventoryItem) => void;
  /** Takes an item out of use, or back into it; true when that is done. */
  onSwitch: (item: InventoryItem) => Promise<boolean>;
};

export function CategoryItemsModal({ category, onClose, onAdd, onEdit, onOpen, onSwitch }: Props) {
  // Without the cast TypeScript would infer a plain `string` for the status, which is wider than
  // what the item filters accept.
  const [filters, setFilters] = useState({ q: '', status: 'active' as NonNullable<ItemFilters['status']> });
  const [page, setPage] = useState(1);
  const q = useSettled(filters.q);
  // `q` comes after the spread so that the settled text replaces the one still being typed. The
  // dependencies name `q` for the same reason: a keystroke that has not settled starts no load.
  // Without a category there is nothing to list, so the load is switched off.
  const list = useLoad(
    (signal) => listItems({ ...filters, q, category_id: category?.id, page, per_page: pageSize }, signal),
    [category?.id, q, filters.status, page],
    { fallback: 'Category items could not be loaded.', enabled: Boolean(category) },
  );
  // A changed filter goes back to page 1, because the new result may have fewer pages. With 90
  // items there is a page 4, but if only 10 match the new search, page 4 would be empty.
  function set(change: Partial<typeof filters>) {
    setFilters({ ...filters, ...change });
    setPage(1);
  }

  return (
    <ModalDialog
      open={Boolean(category)}
      size="xl"
      eyebrow={`${category?.type || 'Inventory'} category`}
      title={`${category?.name ?? 'Category'} items`}
      unsaved={false}
      onClose={onClose}
      footer={
        <>
          {list.data && <span>{counted(list.data.pagination.total, 'matching item')}</span>}
          <Button onClick={onClose}>Close</Button>
          <Button variant="primary" icon={Plus} onClick={onAdd}>
            Add item
          </Button>
        </>
      }
    >
      <p className="muted">
        {category?.description ||
          'Review every item in this category. Select a row for details or use the available inventory actions.'}
      </p>
      <Toolbar>
        <SearchBox
          label="Search category items"
          placeholder="Type item, code, brand, serial, or property number"
          value={filters.q}
          onChange={(text) => set({ q: text })}
        />
        <ChoiceField
          label="Item status"
          choices={statuses}
          value={filters.status}
          onChange={(status) => set({ status })}
        />
      </Toolbar>
      <PagedTable
        list={list}
        loading="Loading category items"
        columns={columns}
        keyOf={({ id }) => id}
        onPage={setPage}
        pageSize={pageSize}
        onOpen={onOpen}
        actions={(item) => (
          <ItemActions
            item={item}
            onEdit={onEdit}
            onSwitch={async () => {
              // Only a switch that was carried out calls for a new list. Without the reload a list
              // of active items would go on showing one that was just taken out of use.
              if (await onSwitch(item)) void list.reload();
            }}
          />
        )}
        empty={{ title: 'No items match this category view.' }}
      />
    </ModalDialog>
  );
}
