/*
 * Gathers the state and actions of the item list page. Filters and page number live in the
 * address; they drive the paged list, while options, categories and figures are loaded once beside
 * it. After a change both loads have to be refreshed, since the figures depend on the items too.
 * Switching an item on or off runs through a confirmation and an action whose message the page
 * must render, along with the confirmation modal.
 */
import { useAddressFilters } from '@/app/http/useAddressFilters';
import { useLoad } from '@/app/http/useLoad';
import { useSettled } from '@/app/http/useSettled';
import { searchAfter } from '@/app/textSearch';
import { useConfirmDialog } from '@/app/ui/useConfirmDialog';
import { useActions } from '../../useActions';
import { usePagedList } from '../../usePagedList';
import {
  getInventoryAnalytics,
  getInventoryOptions,
  type InventoryItem,
  type ItemFilters,
  listCategories,
  listItems,
  setItemActive,
} from '../api';
import { itemFilters, itemStatuses } from './ItemFilterBar';
import { assetCode } from './itemColumns';

export const pageSize = 50;

async function loadOverview(signal: AbortSignal) {
  // The three requests run side by side under one abort signal. If one fails, the whole overview
  // counts as failed.
  const [options, categories, analytics] = await Promise.all([
    getInventoryOptions({}, signal),
    listCategories(signal),
    getInventoryAnalytics({}, signal),
  ]);
  return { options, categories, figures: analytics.items };
}

/**
 * The texts of an item that are handed to searchAfter together with the current search.
 */
const textsOf = ({ name, code, brand, model, serial_number, property_number }: InventoryItem) => [
  name,
  code,
  brand,
  model,
  serial_number,
  property_number,
];

const switchFailed = { title: 'Item update failed', fallback: 'Inventory item status could not be updated.' };

/** The items that pass the filters of the address, and what else the page needs to know. */
export function useItems() {
  const { filters, set, page, setPage } = useAddressFilters(itemFilters, {
    status: itemStatuses.map(({ value }) => value),
    type: undefined,
    category_id: undefined,
    location_id: undefined,
    condition: undefined,
  });
  // The category in the address says which category lies open, and is not a filter of the list.
  // Taking it out here keeps it from the request and from the list's key values, so opening one
  // does not ask for the items again.
  const { category, ...listed } = filters;
  // Only the search text passes through useSettled; the other filters reach the request as soon as
  // they change.
  const asked = { ...listed, status: filters.status as ItemFilters['status'], q: useSettled(filters.q) };
  const list = usePagedList(
    (part, signal) => listItems({ ...asked, ...part }, signal),
    { page, per_page: pageSize },
    Object.values(asked),
    { fallback: 'Inventory items could not be loaded.' },
  );
  const overview = useLoad(loadOverview, [], { fallback: 'The categories could not be loaded.' });
  // Rows and figures are renewed together, so that the counts do not lag behind the list.
  const reload = () => Promise.all([list.reload(), overview.reload()]);
  const { perform, message } = useActions(reload);
  const { confirmAction, confirmationModal } = useConfirmDialog({ eyebrow: 'Nimbra Inventory' });

  return {
    filters,
    set,
    setPage,
    list,
    overview,
    reload,
    async reloadAfter(item: InventoryItem) {
      // Until the list has loaded, an empty array stands for its rows.
      const q = searchAfter(filters.q, list.data?.items ?? [], item, textsOf);
      // With the search unchanged nothing else would renew the list, so both parts are reloaded.
      // With a new search, set changes the list's key values and that fetches the rows, which
      // leaves just the overview to reload here.
      if (q === filters.q) return reload();
      set({ q });
      return overview.reload();
    },
    message,
    confirmationModal,
    /** Whose items lie open above the list. */
    opened: overview.data?.categories.find(({ id }) => String(id) === category),
    /** Takes an item out of use, which it asks first, or back into it; true when that is done. */
    async switchItem(item: InventoryItem): Promise<boolean> {
      const { id, is_active, name } = item;
      // Gives “Drill” · EQ-12 for an item with a code, and just “Drill” for one without, as the
      // missing part is filtered out.
      const named = [`“${name}”`, assetCode(item)].filter(Boolean).join(' · ');
      const question = {
        title: 'Deactivate item?',
        text: `Deactivate ${named}? Its history stays, and it can be restored.`,
        confirmLabel: 'Deactivate',
        danger: true,
      };
      // Only taking out of use is asked about; bringing back goes straight on. A refusal returns
      // false before any request is sent.
      if (is_active && !(await confirmAction(question))) return false;
      const isDone = await perform(switchFailed, async () => {
        // Sends the opposite of the state the item had when it was passed in, so a stale item
        // would ask for the state it already has.
        await setItemActive(id, !is_active);
        return undefined;
      });
      // Not awaited, so the caller learns the result without waiting for the fresh rows.
      if (isDone) void reload();
      return isDone;
    },
  };
}
