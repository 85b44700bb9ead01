/*
 * Shows the inventory items as a filtered, paged table, or the categories as cards with charts,
 * and hosts the dialogs that open from them. `useItems` supplies the filters, the list, the
 * overview data and the switching of items; only the view and the current dialog are kept here.
 * The opened category is a filter as well: `openCategory` writes it through `set`, and it comes
 * back as `opened`. Access rights decide which views, buttons and dialogs are offered.
 */
import { Plus, RefreshCw } from 'lucide-react';
import { useState } from 'react';
import { useWorkspace } from '@/app/shell/workspace';
import { Button } from '@/app/ui/Button';
import { CountStrip } from '@/app/ui/CountStrip';
import { grouped } from '@/app/ui/counted';
import { Notice } from '@/app/ui/Notice';
import { SearchBox } from '@/app/ui/SearchBox';
import { Tabs } from '@/app/ui/Tabs';
import { WorkPage } from '@/app/ui/WorkPage';
import { PagedTable } from '../../PagedTable';
import { ChartGrid, LiveStatsChart } from '../LiveStatsChart';
import type { InventoryCategory, InventoryItem } from '../records';
import { useRecordDialogs } from '../records/useRecordDialogs';
import { CategoryCards } from './CategoryCards';
import { CategoryItemsModal } from './CategoryItemsModal';
import { InventoryCategoryForm } from './InventoryCategoryForm';
import { InventoryItemForm } from './InventoryItemForm';
import { ItemActions } from './ItemActions';
import { ItemFilterBar } from './ItemFilterBar';
import { ItemsDialog } from './ItemsDialog';
import { listColumns } from './itemColumns';
import { pageSize, useItems } from './useItems';

const views = [
  { key: 'items', label: 'Items' },
  { key: 'categories', label: 'Categories' },
] as const;
type View = (typeof views)[number]['key'];

/**
 * One value for the item form, the category form and the figure dialog, so two of these cannot be
 * open at once. An `item` or `category` kind without a record stands for a new one.
 */
type Dialog =
  | { kind: 'item'; item?: Partial<InventoryItem> }
  | { kind: 'category'; category?: InventoryCategory }
  | { kind: 'figure'; label: string; value: number }
  | null;

/** All that the school owns, by what it is and where it stands. */
export function InventoryItemsPage() {
  const { canManageInventory, canManageAssignedInventory } = useWorkspace().access;
  // Custodians without a right of their own only read what they keep.
  const canEdit = canManageInventory || canManageAssignedInventory;
  // `items` holds what is left of the hook's result. Its `confirmationModal` and `message` have to
  // be rendered below, or the question before a switch and the reason for a refusal would not be
  // seen.
  const { filters, set, setPage, list, overview, reload, reloadAfter, opened, switchItem, ...items } =
    useItems();
  // Until the overview has loaded, `options` and `figures` are undefined and the categories are
  // empty. The item form and the filter bar accept missing options.
  const { options, categories = [], figures } = overview.data ?? {};
  const [view, setView] = useState<View>('items');
  const [dialog, setDialog] = useState<Dialog>(null);
  // Details and people open through this hook, whose state is separate from `dialog`: closing one
  // does not close the other.
  const records = useRecordDialogs();

  const close = () => setDialog(null);
  // Filters are texts, as in the address, so the id becomes a string. Called without a category it
  // writes an empty string, which closes the category dialog.
  const openCategory = (next?: InventoryCategory) => set({ category: next ? String(next.id) : '' });
  const openDetails = (item: InventoryItem) => records.openDetails(item, item.name, 'Inventory item');
  // A partial item is enough: `{ category_id: 3 }` has no id, so the form opens for a new item
  // with its category already chosen.
  const edit = (item: Partial<InventoryItem>) => setDialog({ kind: 'item', item });

  // The item form passes on the saved item, and `reloadAfter` can then let the search follow a
  // changed name. A saved category passes nothing, and a plain reload is enough.
  function saved(item?: InventoryItem) {
    close();
    void (item ? reloadAfter(item) : reload());
  }

  const shown = list.data?.items ?? [];
  // Adds up the rows of this page only: quantities of 2, 5 and 0 give 7, however many records
  // match on other pages.
  const pageQuantity = shown.reduce((sum, { quantity }) => sum + quantity, 0);
  const counts = [
    { label: 'Matching records', value: list.data?.pagination.total ?? 0 },
    { label: 'Quantity on this page', value: pageQuantity, screenOnly: true },
  ];

  // Those who may not edit get no tabs, and `opened` is withheld from the category dialog for them
  // too, since an address can name a category without any click on a card.
  return (
    <WorkPage
      eyebrow="Inventory Items"
      title="Item master list"
      about="Organize equipment and supplies by category, location, condition, and custodian."
      actions={
        <>
          <Button icon={RefreshCw} busy={list.loading || overview.loading} onClick={reload}>
            Refresh
          </Button>
          {canManageInventory && (
            <Button icon={Plus} onClick={() => setDialog({ kind: 'category' })}>
              Add category
            </Button>
          )}
          {canEdit && (
            <Button icon={Plus} variant="primary" onClick={() => setDialog({ kind: 'item' })}>
              Add item
            </Button>
          )}
        </>
      }
      notices={overview.error && <Notice tone="danger">{overview.error}</Notice>}
      views={canEdit && <Tabs label="Inventory views" items={views} value={view} onChange={setView} />}
      choices={view === 'items' && <ItemFilterBar filters={filters} options={options} onChange={set} />}
      counts={
        view === 'items' &&
        list.data && (
          <CountStrip
            label="Items in this list"
            counts={counts.map(({ label, value, ...count }) => ({
              ...count,
              label,
              value: grouped(value),
              // Hands over the plain number; the grouped text is for the strip alone. That is why
              // `counts` holds numbers.
              onSelect: () => setDialog({ kind: 'figure', label, value }),
            }))}
          />
        )
      }
      tools={
        view === 'items' && (
          <SearchBox
            label="Search items"
            placeholder="Search item, code, brand, serial…"
            value={filters.q}
            onChange={(q) => set({ q })}
          />
        )
      }
    >
      {view === 'items' ? (
        <PagedTable
          list={list}
          loading="Loading inventory items"
          columns={listColumns(records.openPerson)}
          keyOf={({ id }) => id}
          onPage={setPage}
          pageSize={pageSize}
          onOpen={openDetails}
          actions={
            canEdit ? (item) => <ItemActions item={item} onEdit={edit} onSwitch={switchItem} /> : undefined
          }
          empty={{ title: 'No inventory items match the selected filters.' }}
        />
      ) : (
        <>
          <CategoryCards
            categories={categories}
            onOpen={openCategory}
            onEdit={canManageInventory ? (category) => setDialog({ kind: 'category', category }) : undefined}
          />
          <ChartGrid>
            <LiveStatsChart title="Items by category" items={figures?.categories} />
            <LiveStatsChart title="Condition distribution" items={figures?.conditions} />
          </ChartGrid>
        </>
      )}
      {dialog?.kind === 'figure' && (
        <ItemsDialog
          figure={dialog}
          items={shown}
          onClose={close}
          onEdit={canEdit ? edit : undefined}
          onOpen={(item) => {
            // Opening the details would leave the figure dialog standing, because the two have
            // separate states, so it is closed here first.
            close();
            openDetails(item);
          }}
        />
      )}
      <CategoryItemsModal
        category={canEdit ? opened : undefined}
        onClose={() => openCategory()}
        onAdd={() => {
          // The category dialog has to make way for the form. `opened` still holds the category in
          // the next line, since it belongs to the current render, so the new item can start in
          // it.
          openCategory();
          edit({ category_id: opened?.id });
        }}
        onEdit={(item) => {
          // Gives way to the form as with adding. `onOpen` below does not do this, so the category
          // stays open while the details of an item are shown.
          openCategory();
          edit(item);
        }}
        onOpen={openDetails}
        onSwitch={switchItem}
      />
      {dialog?.kind === 'item' && (
        <InventoryItemForm item={dialog.item} options={options} onClose={close} onSaved={saved} />
      )}
      {dialog?.kind === 'category' && (
        <InventoryCategoryForm category={dialog.category} onClose={close} onSaved={() => saved()} />
      )}
      {records.dialogs}
      {items.confirmationModal}
      {items.message}
    </WorkPage>
  );
}
